import { defineConfig } from "vite";

import { parseOnCall } from "./scripts/parse-on-call.ts";

/** The program without a window, and the threads in which its kernel runs. */
export default defineConfig({
  plugins: [parseOnCall()],
  ssr: {
    // An installed program has no package folder.
    noExternal: true,
    // Builds for Node read tables from files beside them, which a bundle hasn't.
    resolve: { conditions: ["browser", "module", "import", "default"] },
  },
  experimental: {
    renderBuiltUrl: (file) => ({ runtime: `new URL(${JSON.stringify(file)}, import.meta.url).href` }),
  },
  build: {
    ssr: true,
    ssrEmitAssets: true,
    assetsInlineLimit: 0,
    outDir: "dist/headless",
    sourcemap: true,
    // Reading the program is the longest part of its start.
    minify: true,
    target: "node20",
    rolldownOptions: {
      input: {
        "korvath-headless": "renderer/src/app/headless/main.ts",
        "kernel-thread": "renderer/src/app/headless/kernel-thread.ts",
        "full-library-thread": "renderer/src/app/headless/full-library-thread.ts",
        "tiff-thread": "renderer/src/app/headless/tiff-thread.ts",
      },
      output: {
        // Node loads these sooner than modules.
        format: "cjs",
        strict: true,
        // All in one folder, from which they find the assets.
        entryFileNames: "[name].cjs",
        chunkFileNames: "[name]-[hash].cjs",
        // The DWG library finds the tables of its classes by their names.
        keepNames: true,
      },
    },
  },
});
