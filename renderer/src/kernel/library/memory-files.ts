/** The files that a CAD library keeps in memory: its readers and writers take nothing but paths. */
export interface MemoryFiles {
  writeFile(path: string, bytes: Uint8Array): void;
  readFile(path: string): Uint8Array;
  unlink(path: string): void;
}

let fileCount = 0;

function withPath<Result>(files: MemoryFiles, work: (path: string) => Result): Result {
  fileCount += 1;
  const path = `/passing-${fileCount}`;
  try {
    return work(path);
  } finally {
    try {
      files.unlink(path);
    } catch {
      // It was never written.
    }
  }
}

/** Lets the library read the bytes as a file. */
export const readAsFile = <Result>(files: MemoryFiles, bytes: Uint8Array, read: (path: string) => Result): Result =>
  withPath(files, (path) => {
    files.writeFile(path, bytes);
    return read(path);
  });

/** The file that the library writes; null when it says that it couldn't. */
export const writtenFile = (files: MemoryFiles, write: (path: string) => boolean): Uint8Array | null =>
  withPath(files, (path) => (write(path) ? files.readFile(path) : null));
