/*
 * Answers the host for the page: the shared browser host without a bridge, otherwise a desktop
 * host made for that bridge.
 */
import { browserHost } from "./browser-host.ts";
import type { DesktopBridge } from "./desktop-bridge.ts";
import { desktopHost } from "./desktop-host.ts";
import type { Host } from "./host.ts";

declare global {
  interface Window {
    /** Only inside the desktop program. */
    readonly korvath?: DesktopBridge;
  }
}

const getBridge = (): DesktopBridge | undefined => ("window" in globalThis ? window.korvath : undefined);

let desktop: { readonly bridge: DesktopBridge; readonly host: Host } | null = null;

export function getHost(): Host {
  const bridge = getBridge();
  if (!bridge) return browserHost;
  // Compared by identity, so repeated calls get the same host until the bridge object is replaced.
  if (desktop?.bridge !== bridge) desktop = { bridge, host: desktopHost(bridge) };
  return desktop.host;
}
