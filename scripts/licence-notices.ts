/*
 * Adds two text files about licences to the built page: the sources of the replaceable libraries,
 * and the full notices of the shipped packages. When the bundle is generated, it follows the
 * dependencies from the project's manifest through node_modules, then keeps the packages that
 * LICENSES.md names. Titles and licence texts are read from the installed packages, so these must
 * be there before the build.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";

interface Manifest {
  readonly version: string;
  readonly license?: string;
  readonly repository?: string | { readonly url: string };
  readonly dependencies?: Readonly<Record<string, string>>;
}

/** Those under the LGPL, with the sources that they are built from. */
const REPLACEABLE = {
  "replicad-opencascadejs": "https://github.com/Open-Cascade-SAS/OCCT",
  "opencascade.js": "https://github.com/Open-Cascade-SAS/OCCT",
  "@salusoft89/planegcs": "https://github.com/FreeCAD/FreeCAD (src/Mod/Sketcher/App/planegcs)",
};

const REPLACING = `To use another build of one of these libraries, put its *.wasm file and its script in the place of the
package's own below node_modules/ and run "npm run build". A build that fits the same script can also replace the
library's *.wasm file in the "assets" folder beside this one, under the same name.`;

const manifestIn = (folder: string): Manifest => JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));

/** Writes the files that the About box points to. */
export function licenceNotices(root: string): Plugin {
  const folderOf = (name: string): string => join(root, "node_modules", name);
  const titleOf = (name: string): string => {
    const { version, license, repository } = manifestIn(folderOf(name));
    const source = typeof repository === "object" ? repository.url : repository;
    // A manifest without a licence or repository just gives a shorter title, with no empty part
    // between the dots.
    return [`${name} ${version}`, license, source].filter(Boolean).join(" · ");
  };
  const noticeOf = (name: string): string => {
    // Matches the start of the name in any case, so LICENSE.md, licence.txt and COPYING.LESSER all
    // count. A package without such a file still gets its title.
    const files = readdirSync(folderOf(name)).filter((file) => /^(?:licen[cs]e|copying|notice)/iu.test(file));
    return [`== ${titleOf(name)}`, ...files.map((file) => readFileSync(join(folderOf(name), file), "utf8"))].join(
      "\n\n",
    );
  };
  return {
    name: "licence-notices",
    generateBundle() {
      const packages = new Set(Object.keys(manifestIn(root).dependencies ?? {}));
      // The loop also visits what it adds.
      for (const name of packages) {
        const needed = Object.keys(manifestIn(folderOf(name)).dependencies ?? {});
        // Only packages at the top of node_modules are followed; others are passed over. As a set
        // holds each name once, packages that need each other don't make the loop endless.
        for (const other of needed) if (existsSync(folderOf(other))) packages.add(other);
      }
      const table = readFileSync(join(root, "LICENSES.md"), "utf8");
      // Some packages ask for others that only their own tools use.
      const named = new Set(table.match(/[@\w./-]+/gu));
      // A package must be both reachable and named in the table, so a new dependency gets its
      // notice only once LICENSES.md mentions it.
      const shipped = [...packages].filter((name) => named.has(name));
      // Each of these manifests is read whether or not the table names the package, so a missing
      // one fails the build.
      const places = Object.entries(REPLACEABLE).map(([name, origin]) => `${titleOf(name)}\nBuilt from ${origin}`);
      const sources = ["Sources of the libraries under the LGPL", ...places, REPLACING].join("\n\n");
      const notices = [table, sources, ...shipped.map(noticeOf)];
      this.emitFile({ type: "asset", fileName: "licenses/SOURCE-OFFER.txt", source: sources });
      this.emitFile({ type: "asset", fileName: "licenses/NOTICES.txt", source: notices.join("\n\n") });
    },
  };
}
