/** A home in which the real agent programs are installed, and ask a model on this computer. */
import { chmodSync, mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

/**
 * Resolved from this module's own address, so the folder a test run starts in makes no difference.
 */
const installed = fileURLToPath(new URL("programs/node_modules", import.meta.url));

export interface AgentHome {
  readonly folder: string;
  /** All that the programs get to know of this computer. */
  readonly env: NodeJS.ProcessEnv;
}

export function makeAgentHome(modelServer: string): AgentHome {
  const folder = mkdtempSync(join(tmpdir(), "korvath-agents-"));
  const programs = join(folder, "bin");
  mkdirSync(programs);
  // PATH below names this folder alone, so a program that looks for node finds it only through
  // this link.
  symlinkSync(process.execPath, join(programs, "node"));
  for (const name of ["claude", "opencode"]) symlinkSync(join(installed, ".bin", name), join(programs, name));
  const settings = [
    `model_provider="s"`,
    `model_providers.s={name="s",base_url="${modelServer}/v1",requires_openai_auth=true}`,
    `chatgpt_base_url="${modelServer}"`,
  ];
  // The settings hold double quotes, so each is wrapped in single quotes for the shell, as in -c
  // 'model_provider="s"'. They come before the arguments that the caller passes on.
  const codex = [join(installed, ".bin", "codex"), ...settings.map((setting) => `-c '${setting}'`)].join(" ");
  writeFileSync(join(programs, "codex"), `#!/bin/sh\nexec ${codex} "$@"\n`);
  // A file is written without the right to be run, and the script could not be started by its
  // name.
  chmodSync(join(programs, "codex"), 0o755);

  mkdirSync(join(folder, ".config", "opencode"), { recursive: true });
  const options = { baseURL: `${modelServer}/v1`, apiKey: "made-up" };
  writeFileSync(
    join(folder, ".config", "opencode", "opencode.json"),
    JSON.stringify({ provider: { s: { npm: "@ai-sdk/anthropic", options, models: { m: {} } } }, model: "s/m" }),
  );
  const env = {
    HOME: folder,
    PATH: programs,
    CODEX_API_KEY: "made-up",
    CODEX_REFRESH_TOKEN_URL_OVERRIDE: `${modelServer}/login`,
  };
  // Nothing of process.env is spread in, so keys and addresses set on this computer don't reach
  // the programs.
  return { folder, env: { ...env, ANTHROPIC_BASE_URL: modelServer, ANTHROPIC_API_KEY: "made-up" } };
}
