#!/bin/bash
# Fails unless the finished library can live in a kernel, where hardly anything is ready for it. Usage: surroundings.sh
# OBJECT

faults=$(
  exec 2>&1
  # The compiler may add guards of its own. A 32-bit linker provides the table by which code finds its data.
  nm --undefined-only "$1" | grep -vE ' (mem(cpy|move|set)|__stack_chk_fail|__[a-z]+_chk|_GLOBAL_OFFSET_TABLE_)$' |
    sed 's/^ */needs a function: /'
  readelf --relocs --wide "$1" | grep -E 'GOTPCREL|GOT32' | sed 's/^/needs a table of addresses: /'
  readelf --sections --wide "$1" | grep -E 'init_array|ctors' | sed 's/^/runs at start-up: /'
  objdump --disassemble "$1" | grep -E -- '-0x[0-9a-f]+\(%[er]sp\)' | grep -vw lea |
    sed 's/^/uses the stack where interrupts overwrite it: /'
)
echo "$faults"
[ -z "$faults" ]
