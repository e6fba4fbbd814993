/*
 * Looks up the agent programs on this computer and questions them by running them with short
 * commands. A discovery resolves the launch, asks for the version, hashes the program's file and
 * stores the result under a new random id. The later questions about models and sign-in, and the
 * opening of a session, must bring an identity with such an id, so discovery has to come first.
 * What a program prints is freed from control characters before it is parsed for models or
 * sign-in.
 */
import { randomBytes } from "node:crypto";
import { stripVTControlCharacters } from "node:util";

import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { ADAPTER_VERSION, type AgentProvider, isAgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import type { HarnessIdentity, HostAnswer } from "../../contract/desktop-bridge.ts";
import { NO_MODELS } from "../programs/agent-program.ts";
import { AGENT_PROGRAMS } from "../programs/agent-programs.ts";
import { type HarnessLaunch, resolveLaunch } from "../programs/find-program.ts";
import { hashFile } from "../programs/hash-file.ts";
import { captureProcess } from "../programs/probe.ts";

import type { HarnessHostOptions } from "./harness-options.ts";

type Fields = Readonly<Record<string, unknown>>;

/**
 * The identity is what discover answers with; the launch, which says what to run, stays on this
 * side and is reached through the id.
 */
export interface FoundProgram {
  readonly identity: HarnessIdentity;
  readonly launch: HarnessLaunch;
}

/** Programs made for a script runtime start slowly on Windows. */
const MIN_DISCOVERY_TIMEOUT_MS = 10_000;
const MODELS_TIMEOUT_MS = 20_000;
/**
 * Four times 1024² is 4,194,304. Only listModels passes a limit of its own; the other questions
 * leave it to captureProcess.
 */
const MODELS_OUTPUT = 4 * 1024 ** 2;
const AUTH_TIMEOUT_MS = 15_000;

/**
 * 24 bytes give 48 hexadecimal digits, exactly the form that isSessionId accepts. Another length
 * here would make the ids of sessions and threads invalid.
 */
export const randomId = (): string => randomBytes(24).toString("hex");

/** Finds the agent programs of this computer, and asks them what they are and can do. */
export class FoundPrograms {
  /**
   * Keyed by unknown, so that a value from a request can be looked up without a check. Entries are
   * added and not removed: an earlier id stays valid after a new discovery.
   */
  readonly #found = new Map<unknown, FoundProgram>();
  readonly #options: HarnessHostOptions;
  readonly #env: NodeJS.ProcessEnv;
  readonly #platform: NodeJS.Platform;

  constructor(options: HarnessHostOptions) {
    this.#options = options;
    // Given variables replace those of the process altogether; the two aren't merged.
    this.#env = options.env ?? process.env;
    this.#platform = options.platform ?? process.platform;
  }

  /** Whatever the identity claims, only what was found here counts. */
  find(identity: unknown): FoundProgram | null {
    return (isRecord(identity) && this.#found.get(identity["executableId"])) || null;
  }

  /**
   * A program that isn't there or doesn't work is an answer, "missing" or "incompatible"; only an
   * unknown provider rejects.
   */
  async discover({ provider, executableNames, timeoutMs }: Fields): Promise<HostAnswer> {
    if (!isAgentProvider(provider)) throw new Error("Unknown provider.");
    const { displayName, capability } = AGENT_PROGRAMS[provider];
    const isAskedFor = Array.isArray(executableNames) && executableNames.includes(provider);
    const launch = isAskedFor ? await this.#launchOf(provider) : null;
    if (!launch) return { kind: "missing", detail: `${displayName} CLI is not installed.` };

    // The caller can lengthen the wait but not shorten it: 3000 becomes 10,000, 30,000 stays, and
    // a missing or unreadable number counts as 0 and so becomes 10,000 too.
    const patience = Math.max(Number(timeoutMs) || 0, MIN_DISCOVERY_TIMEOUT_MS);
    const { exitCode, stdout, stderr, timedOut } = await this.#ask(launch, ["--version"], patience);
    if (exitCode !== 0) {
      return { kind: "incompatible", detail: `${displayName} --version failed${timedOut ? " (timed out)" : ""}.` };
    }
    // The version is the first line of both outputs together, cut to 200 characters, or "unknown"
    // when nothing was printed. The hash is kept to be compared when a session is opened.
    const identity: HarnessIdentity = {
      provider,
      executableId: randomId(),
      canonicalExecutableHash: await hashFile(launch.identityFile),
      version: (stdout + stderr).trim().split("\n", 1)[0]?.slice(0, 200).trim() || "unknown",
      adapterVersion: ADAPTER_VERSION,
      capabilities: [capability],
    };
    this.#found.set(identity.executableId, { identity, launch });
    return { kind: "discovered", identity };
  }

  async listModels({ identity }: Fields): Promise<HostAnswer> {
    const { program, launch } = this.#require(identity);
    const unlisted = { kind: "models", ...NO_MODELS, source: "builtin" };
    if (this.#options.testHarness !== undefined) return unlisted;
    const { exitCode, stdout } = await this.#ask(launch, program.modelsArgs, MODELS_TIMEOUT_MS, MODELS_OUTPUT);
    // A failed or timed-out listing isn't an error: the answer falls back to the built-in one, and
    // its source tells the two apart.
    return exitCode === 0 ? { kind: "models", ...program.parseModels(plain(stdout)), source: "cli" } : unlisted;
  }

  async authStatus({ identity }: Fields): Promise<HostAnswer> {
    const { program, launch } = this.#require(identity);
    if (this.#options.testHarness !== undefined) return { kind: "auth", signedIn: true, method: "Test program" };
    const { exitCode, stdout, stderr, timedOut } = await this.#ask(launch, program.authArgs, AUTH_TIMEOUT_MS);
    // Null means that it isn't known, which differs from a program that says nobody is signed in.
    if (timedOut) return { kind: "auth", signedIn: null, method: null };
    return { kind: "auth", ...program.parseAuth(exitCode, plain(`${stdout}\n${stderr}`)) };
  }

  #require(identity: unknown) {
    const found = this.find(identity);
    if (!found) throw new Error("The agent CLI was not found; refresh the list.");
    return { ...found, program: AGENT_PROGRAMS[found.identity.provider] };
  }

  async #launchOf(provider: AgentProvider): Promise<HarnessLaunch | null> {
    const { testHarness, mcpServerCommand } = this.#options;
    if (testHarness === undefined) return resolveLaunch([provider], this.#env, this.#platform);
    if (provider !== "claude") return null;
    // The test script is run by the command that also runs the tool server, and its own file is
    // hashed as the program's identity.
    return { command: mcpServerCommand, prefixArgs: [testHarness], identityFile: testHarness };
  }

  #ask(launch: HarnessLaunch, args: readonly string[], timeoutMs: number, maxOutput?: number) {
    return captureProcess(launch, args, timeoutMs, this.#env, this.#platform, maxOutput);
  }
}

/** Some colour their output also where nobody sees it. */
const plain = (output: string): string => stripVTControlCharacters(output).replaceAll("\r", "");
