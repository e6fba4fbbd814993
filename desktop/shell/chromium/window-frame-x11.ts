import { setTimeout as delay } from "node:timers/promises";

import { openX11Display, type X11Display } from "./x11-display.ts";

const LONGEST_WAIT_MS = 10_000;
const RETRY_MS = 10;

/** The frame's decorations are what the hints speak of, and there are to be none. */
const NO_DECORATIONS = [2, 0, 0, 0, 0];

/** Takes the window manager's frame off the window of that process. Answers the window's number, or null without one. */
export async function removeWindowFrame(displayName: string, processId: number): Promise<number | null> {
  const display = await openX11Display(displayName);
  try {
    const window = await findWindow(display, processId);
    if (window !== null) await display.setProperty(window, "_MOTIF_WM_HINTS", "_MOTIF_WM_HINTS", NO_DECORATIONS);
    return window;
  } finally {
    display.close();
  }
}

async function findWindow(display: X11Display, processId: number): Promise<number | null> {
  const deadline = Date.now() + LONGEST_WAIT_MS;
  while (Date.now() < deadline) {
    for (const window of await display.getProperty(display.rootWindow, "_NET_CLIENT_LIST")) {
      const [owner] = await display.getProperty(window, "_NET_WM_PID");
      if (owner === processId) return window;
    }
    await delay(RETRY_MS);
  }
  return null;
}
