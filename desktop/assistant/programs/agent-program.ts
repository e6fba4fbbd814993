/** How the program's own server is started that gives an agent its tools. */
export interface ToolServerCommand {
  readonly command: string;
  readonly script: string;
  readonly env: Readonly<Record<string, string>>;
}

export interface TurnSettings {
  /** The thread's own folder, in which the agent works. */
  readonly workspace: string;
  readonly systemPrompt: string;
  /** What the agent program calls the conversation that is to go on; null begins one. */
  readonly nativeId: string | null;
  readonly model?: string | undefined;
  readonly effort?: string | undefined;
  readonly toolServer: ToolServerCommand;
  /** A file that also says how the tool server is started. */
  readonly toolServerFile: string;
}

export interface ModelEntry {
  readonly id: string;
  readonly label: string;
  readonly efforts?: readonly string[];
  readonly defaultEffort?: string;
  /** In tokens. */
  readonly contextWindow?: number;
}

export interface ModelListing {
  readonly models: readonly ModelEntry[];
  readonly efforts: readonly string[];
}

/** Never tells whose account it is. */
export interface AuthState {
  /** Null when the program can't say. */
  readonly signedIn: boolean | null;
  readonly method: string | null;
}

export const NO_MODELS: ModelListing = { models: [], efforts: [] };
export const UNKNOWN_AUTH: AuthState = { signedIn: null, method: null };

/** What has to be known of a command-line agent to run it with this program's tools, and with no others. */
export interface AgentProgram {
  readonly displayName: string;
  /** Names the way in which it is driven. */
  readonly capability: string;
  turn(settings: TurnSettings): {
    readonly args: readonly string[];
    readonly env: Readonly<Record<string, string>>;
  };
  /** Lays out a home for it in the folder, if it needs one of its own, and answers the variables that say so. */
  makeHome?(
    folder: string,
    userEnv: NodeJS.ProcessEnv,
    platform: NodeJS.Platform,
  ): Promise<Readonly<Record<string, string>>>;
  /** What the program calls the conversation, where a record that it printed says so. */
  nativeIdOf(record: Readonly<Record<string, unknown>>): unknown;
  /** Part of what it prints when it no longer has the conversation that it was to continue. */
  readonly lostConversation: string;
  readonly modelsArgs: readonly string[];
  parseModels(output: string): ModelListing;
  readonly authArgs: readonly string[];
  parseAuth(exitCode: number | null, output: string): AuthState;
}
