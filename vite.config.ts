import { defineConfig } from "vite";

import { PAGE_POLICY } from "./desktop/page-files/content-policy.ts";
import { licenceNotices } from "./scripts/licence-notices.ts";
import { oneFileBridge } from "./scripts/one-file-bridge.ts";
import { pdfFiles } from "./scripts/pdf-files.ts";

/** The DWG library finds the tables of its classes by their names. */
const rolldownOptions = { output: { keepNames: true } };

export default defineConfig({
  root: "renderer",
  base: "./",
  plugins: [licenceNotices(import.meta.dirname), pdfFiles(import.meta.dirname), oneFileBridge(import.meta.dirname)],
  worker: { format: "es", rolldownOptions },
  define: { "import.meta.env.PAGE_POLICY": JSON.stringify(PAGE_POLICY) },
  server: {
    host: "127.0.0.1",
    port: 5175,
    strictPort: true,
    // The program's window shows the page under another address.
    hmr: { host: "127.0.0.1", clientPort: 5175 },
  },
  build: {
    outDir: "../dist/renderer",
    emptyOutDir: true,
    target: "chrome140",
    sourcemap: true,
    rolldownOptions,
    assetsInlineLimit: 0, // the page's policy forbids data: fonts, workers and scripts
    modulePreload: { polyfill: false },
  },
});
