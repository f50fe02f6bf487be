/* What the example driver needs of the kernel, for a program that takes its place. */
#include <errno.h>
#include <stdio.h>

#define __init
#define __exit
#define MODULE_LICENSE(name)
#define module_init(function) int (*const load_driver)(void) = function;
#define module_exit(function) void (*const unload_driver)(void) = function;
#define pr_info printf
