import { defineConfig } from "vite";

export default defineConfig({
  root: "renderer",
  base: "./",
  worker: { format: "es" },
  server: { host: "127.0.0.1", port: 5175, strictPort: true },
  build: {
    outDir: "../dist/renderer",
    emptyOutDir: true,
    target: "chrome140",
    sourcemap: true,
    assetsInlineLimit: 0, // the page's policy forbids data: fonts, workers and scripts
    modulePreload: { polyfill: false },
  },
});
