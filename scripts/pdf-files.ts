import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";

/** By folder, the files that the reader of PDF loads by their names, and their licences. */
const WANTED = {
  cmaps: /./u,
  standard_fonts: /./u,
  wasm: /nowasm|LICENSE.*OPENJPEG/u,
};

/** Puts the fonts, character tables and decoders of `pdfjs-dist` into the page's `pdf/` folder. */
export function pdfFiles(root: string): Plugin {
  const source = join(root, "node_modules/pdfjs-dist");
  const files = Object.entries(WANTED).flatMap(([folder, wanted]) =>
    readdirSync(join(source, folder))
      .filter((name) => wanted.test(name))
      .map((name) => `${folder}/${name}`),
  );
  return {
    name: "pdf-files",
    generateBundle() {
      for (const file of files) {
        this.emitFile({ type: "asset", fileName: `pdf/${file}`, source: readFileSync(join(source, file)) });
      }
    },
    configureServer({ middlewares }) {
      middlewares.use("/pdf/", ({ url = "" }, response, next) => {
        const file = files.find((name) => url === `/${name}`);
        if (file === undefined) next();
        else
          response
            .setHeader("Content-Type", file.endsWith(".js") ? "text/javascript" : "application/octet-stream")
            .end(readFileSync(join(source, file)));
      });
    },
  };
}
