import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, normalize } from "node:path/posix";

const IMPORT = /(\bfrom\s*|\bimport\s*\(?\s*|new URL\(\s*)["']([#.][^"'?]*)/g;

export interface SourceImport {
  /** From the repository's root, as all paths here. */
  readonly target: string;
  readonly isRelative: boolean;
  /** Named by its address to be started as a worker, or read. */
  readonly isAddress: boolean;
}

export function importsIn(file: string, text: string): SourceImport[] {
  return [...text.matchAll(IMPORT)].map(([, opening = "", specifier = ""]) => ({
    target: specifier.startsWith("#")
      ? specifier.replace(/^#(?!desktop\/|test\/)/, "renderer/src/").replace("#", "")
      : normalize(join(dirname(file), specifier)),
    isRelative: specifier.startsWith("."),
    isAddress: opening.startsWith("new"),
  }));
}

/** What each source file of the project imports from the project, types included. */
export function sourceImports(): ReadonlyMap<string, readonly SourceImport[]> {
  const files = ["renderer/src", "desktop", "test"].flatMap((root) =>
    readdirSync(root, { recursive: true, encoding: "utf8" })
      .filter((name) => /\.tsx?$/.test(name))
      .map((name) => `${root}/${name.replaceAll("\\", "/")}`),
  );
  return new Map(files.map((file) => [file, importsIn(file, readFileSync(file, "utf8"))]));
}
