/** What the loaded kernel library can do. */
export interface KernelCapabilities {
  readonly stepRead: boolean;
  readonly stepWrite: boolean;
  readonly stepXcafWrite: boolean;
  readonly stepXcafRead: boolean;
  readonly igesRead: boolean;
  readonly igesWrite: boolean;
}

export interface KernelStatus {
  readonly status: "loading" | "ready" | "error";
  /** Shown to the user. */
  readonly message: string;
  /** From 0 to 1, or null when unknown. */
  readonly progress: number | null;
  readonly loadMs: number | null;
  readonly capabilities?: KernelCapabilities;
  /** Why the kernel was restarted. */
  readonly notice?: string;
}

export const loadingStatus = (message: string, notice?: string): KernelStatus => ({
  status: "loading",
  message,
  progress: null,
  loadMs: null,
  ...(notice !== undefined && { notice }),
});

export interface KernelProgress {
  readonly phase: "model" | "tessellate";
  readonly done: number;
  readonly total: number;
  readonly featureId: string | null;
  readonly featureName: string | null;
}
