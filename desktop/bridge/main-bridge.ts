import type { BridgeHandlers } from "../contract/bridge-kinds.ts";

/** Answers a call of the page with the handler of its kind. */
export function createMainBridge(
  handlers: Partial<BridgeHandlers>,
): (kind: string, args: readonly unknown[]) => Promise<unknown> {
  const byKind = new Map<string, (...args: unknown[]) => unknown>(Object.entries(handlers));
  return async (kind, args) => {
    const handler = byKind.get(kind);
    if (!handler) throw new Error(`Nothing answers "${kind}"`);
    return handler(...args);
  };
}
