import { defineConfig } from "vite";

/** The main process, the tool server of its agents, the bridge that runs them for the web app, and the script that runs in the page before the page's own. */
export default defineConfig({
  builder: {},
  build: { outDir: "dist/desktop", emptyOutDir: false, sourcemap: true, minify: false },
  environments: {
    ssr: {
      // An installed program has no package folder.
      resolve: { noExternal: true },
      build: {
        ssr: true,
        target: "node20",
        rolldownOptions: {
          input: {
            main: "desktop/main.ts",
            "mcp-server": "desktop/assistant/mcp-server.ts",
            "korvath-assistant-bridge": "desktop/assistant/web-bridge/main.ts",
          },
          output: { entryFileNames: "[name].js" },
        },
      },
    },
    client: {
      build: {
        target: "chrome140",
        modulePreload: false,
        rolldownOptions: {
          input: { "in-page": "desktop/shell/chromium/in-page/start.ts" },
          output: { format: "iife", entryFileNames: "[name].js" },
        },
      },
    },
  },
});
