/** A home in which the real agent programs are installed, and ask a model on this computer. */
import { chmodSync, mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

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
  symlinkSync(process.execPath, join(programs, "node"));
  for (const name of ["claude", "opencode"]) symlinkSync(join(installed, ".bin", name), join(programs, name));
  const provider = `{name="s",base_url="${modelServer}/v1",env_key="CODEX_API_KEY"}`;
  writeFileSync(
    join(programs, "codex"),
    `#!/bin/sh\nexec "${join(installed, ".bin", "codex")}" -c 'model_provider="s"' -c 'model_providers.s=${provider}' "$@"\n`,
  );
  chmodSync(join(programs, "codex"), 0o755);

  mkdirSync(join(folder, ".config", "opencode"), { recursive: true });
  const options = { baseURL: `${modelServer}/v1`, apiKey: "made-up" };
  writeFileSync(
    join(folder, ".config", "opencode", "opencode.json"),
    JSON.stringify({ provider: { s: { npm: "@ai-sdk/anthropic", options, models: { m: {} } } }, model: "s/m" }),
  );
  const env = { HOME: folder, PATH: programs, CODEX_API_KEY: "made-up" };
  return { folder, env: { ...env, ANTHROPIC_BASE_URL: modelServer, ANTHROPIC_API_KEY: "made-up" } };
}
