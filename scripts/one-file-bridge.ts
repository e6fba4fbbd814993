/*
 * Compiles the bridge and the server that it carries into a single script, emitted with the built
 * page and also answered by the development server under the same name. Both ways share one
 * function, so they deliver the same kind of file.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { build } from "rolldown";
import type { Plugin } from "vite";

const FILE_NAME = "assistant-bridge.mjs";

/** Puts the bridge to the user's agent programs beside the page, as one file that Node.js runs anywhere. */
export function oneFileBridge(root: string): Plugin {
  const compile = async (file: string, define: Readonly<Record<string, string>> = {}): Promise<string> => {
    const { output } = await build({
      input: join(root, "desktop/assistant", file),
      platform: "node",
      logLevel: "silent",
      transform: { target: "node20", define },
      output: { codeSplitting: false },
      write: false,
    });
    return output[0].code;
  };
  const bridge = async (): Promise<string> => {
    const { version, engines } = JSON.parse(readFileSync(join(root, "package.json"), "utf8"));
    // Each define is put in as source text, hence JSON.stringify to make it a string literal. The
    // server is compiled first, as its whole code becomes one of these strings. An engines entry
    // of ">=20.1" gives "20.1".
    return compile("web-bridge/one-file.ts", {
      MCP_SERVER_TEXT: JSON.stringify(await compile("mcp-server.ts")),
      BUILD_LABEL: JSON.stringify(version),
      OLDEST_NODE: JSON.stringify(engines.node.replace(">=", "")),
    });
  };
  return {
    name: "one-file-bridge",
    async generateBundle() {
      this.emitFile({ type: "asset", fileName: FILE_NAME, source: await bridge() });
    },
    configureServer({ middlewares }) {
      middlewares.use(`/${FILE_NAME}`, (_, response, next) => {
        // Compiled anew for each request, so edits show without a restart; a failed build goes to
        // next as an error.
        bridge().then((text) => response.setHeader("Content-Type", "text/javascript").end(text), next);
      });
    },
  };
}
