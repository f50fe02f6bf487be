#!/bin/sh
# Fails unless the README's lines on exposure and white balance stand in the example that tries them. Usage: readme.sh
# README EXAMPLE
lines=$(sed -n '/^## Exposure/,/^## /{/^```c$/,/^```$/{/^```/!p}}' "$1")
case $(cat "$2") in
  *"${lines:?The README shows none.}"*) ;;
  *) echo "The README shows other lines than the example." && exit 1 ;;
esac
