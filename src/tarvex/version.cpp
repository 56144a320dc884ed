// Keeps the library non-empty until its first classes arrive.
