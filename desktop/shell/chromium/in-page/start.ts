import { createPageBridge } from "../../../bridge/page-bridge.ts";
import type { InPageSettings } from "../page-message.ts";

import { preventBrowserDefaults } from "./browser-defaults.ts";
import { addCloseWitness } from "./close-witness.ts";
import { keepStorage } from "./keep-storage.ts";
import { createPageTransport } from "./page-transport.ts";
import { keepSmallestSize } from "./smallest-size.ts";
import { dragWindow } from "./window-drag.ts";

/** Put in front of this script by the main process. */
declare const inPageSettings: InPageSettings;

/** Makes a browser's page the page of a desktop program. */
function start({
  send,
  receive,
  address,
  stored,
  drawsFrame,
  platform,
  versions,
  ...smallestSize
}: InPageSettings): void {
  // Not in the empty document before the page either: what is done about closing would keep the window there.
  if (window !== window.top || location.origin + location.pathname !== address) return;
  const transport = createPageTransport((text) => Reflect.get(window, send)(text));
  Object.defineProperty(window, receive, { value: (text: string) => transport.receive(text) });
  Object.defineProperty(window, "korvath", {
    value: createPageBridge(transport, { platform, versions, drawsFrame }),
    enumerable: true,
  });

  keepStorage(stored, (texts) => void transport.send({ type: "stored", texts }));
  preventBrowserDefaults();
  let isMaximized = false;
  transport.listen("window.onMaximizedChange", (maximized) => {
    isMaximized = maximized;
  });
  addEventListener("load", () => void transport.send({ type: "loaded" }));
  addEventListener("load", addCloseWitness);
  addEventListener("resize", () => void transport.send({ type: "resized" }));
  keepSmallestSize(smallestSize);
  if (drawsFrame) {
    dragWindow(smallestSize, {
      isMaximized: () => isMaximized,
      restore: () => transport.call("window.maximizeToggle", []),
    });
  }
}

start(inPageSettings);
