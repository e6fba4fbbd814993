/*
 * Reads the package names out of the source maps of the built program and holds both licence texts
 * against them.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, inject, it } from "vitest";

it("names every package that is shipped in LICENSES.md, and adds the licences of these alone", () => {
  const folder = inject("appFolder");
  const packages = new Set<string>();
  const files = readdirSync(folder, { recursive: true, encoding: "utf8" });
  for (const map of files.filter((file) => file.endsWith(".map"))) {
    const { sources }: { readonly sources: readonly string[] } = JSON.parse(readFileSync(join(folder, map), "utf8"));
    for (const source of sources) {
      const [, name] = /.*node_modules\/((?:@[^/]+\/)?[^/]+)/u.exec(source) ?? [];
      if (name !== undefined) packages.add(name);
    }
  }
  // An empty set would let the next check pass without testing anything.
  expect(packages).toContain("react");
  const words = new Set(readFileSync("LICENSES.md", "utf8").match(/[@\w./-]+/gu));
  expect([...packages].filter((name) => !words.has(name))).toEqual([]);
  const notices = readFileSync(join(folder, "renderer", "licenses", "NOTICES.txt"), "utf8");
  // Equality works both ways: a missing notice fails, and so does a surplus one.
  expect(new Set(Array.from(notices.matchAll(/^== (\S+)/gmu), ([, name]) => name))).toEqual(packages);
});
