#pragma once

/// A function's name and the function, for tables of cases whose failures shall say which one it was.
#define NAMED(function) #function, function
