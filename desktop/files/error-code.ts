/** What the system calls the failure, such as "ENOENT" for a file that isn't there. */
export const errorCode = (error: unknown): unknown =>
  error instanceof Error && "code" in error ? error.code : undefined;
