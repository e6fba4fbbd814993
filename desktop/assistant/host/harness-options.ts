/** Lets the agent of one thread use this program's tools. */
export interface ToolTokenIssuer {
  /** Where the tools are served; another address after each start. */
  readonly url: string;
  issue(threadId: string): string;
  revoke(token: string): void;
}

export interface HarnessHostOptions {
  /** Holds a folder for each thread. */
  readonly dataDir: string;
  readonly tools: ToolTokenIssuer;
  /** What runs the tool server's script. */
  readonly mcpServerCommand: string;
  readonly mcpServerScript: string;
  /** A script that takes the place of Claude Code, and of all others. */
  readonly testHarness?: string | undefined;
  /** Where to write down what happens in each turn. */
  readonly traceDir?: string | undefined;
  readonly env?: NodeJS.ProcessEnv;
  readonly platform?: NodeJS.Platform;
}
