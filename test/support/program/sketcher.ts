// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import type { Page } from "playwright-core";

/** In millimetres of the open sketch. */
export type Position = readonly [u: number, v: number];
type Place = readonly [x: number, y: number];

/** A user's hands in the open sketch. Each call waits until the camera rests and the solver has answered. */
export interface Sketcher {
  /** Where a position is on the page; fails when a panel covers it. */
  readonly placeOf: (position: Position) => Promise<Place>;
  /** Chooses a tool by its key, which outside a sketch also starts one. */
  readonly tool: (key: string) => Promise<void>;
  readonly hover: (position: Position) => Promise<void>;
  readonly click: (...positions: readonly Position[]) => Promise<void>;
  readonly doubleClick: (position: Position) => Promise<void>;
  readonly drag: (from: Position, to: Position, button?: "left" | "right") => Promise<void>;
  /** Replaces the selection, with the select tool. */
  readonly select: (...positions: readonly Position[]) => Promise<void>;
  /** Types each text, and Enter after it. */
  readonly type: (...texts: readonly string[]) => Promise<void>;
  readonly press: (...keys: readonly string[]) => Promise<void>;
  /** Draws with a pen through places of the page. */
  readonly stroke: (places: readonly Place[]) => Promise<void>;
  readonly finish: () => Promise<void>;
}

const OVERLAY = "[data-sketch-overlay]";

/** Runs in the page. */
function placeIn(overlay: HTMLElement, [u, v]: Position): Place {
  const rows = (overlay.dataset["planeToView"] ?? "").split(";").map((row) => row.split(",").map(Number));
  const [x = 0, y = 0, w = 1] = rows.map(([a = 0, b = 0, c = 0]) => a * u + b * v + c);
  const { left, top } = overlay.getBoundingClientRect();
  const place = [left + x / w, top + y / w] as const;
  if (!overlay.contains(document.elementFromPoint(...place))) throw new Error(`${u}, ${v} is covered or out of view`);
  return place;
}

/** Runs in the page, after frames in which a camera that was sent off has started. */
async function isAtRest(selector: string): Promise<boolean> {
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  return document.querySelector(`${selector}:is([data-sketch-overlay=moving], [aria-busy=true])`) === null;
}

export function sketcher(page: Page): Sketcher {
  const { mouse, keyboard } = page;
  const overlay = page.locator(OVERLAY);
  const rest = async (): Promise<void> => {
    while (!(await page.evaluate(isAtRest, OVERLAY)));
  };
  const placeOf: Sketcher["placeOf"] = async (position) => {
    await overlay.waitFor();
    await rest();
    return overlay.evaluate(placeIn, position);
  };
  const hover: Sketcher["hover"] = async (position) => mouse.move(...(await placeOf(position)));
  const click: Sketcher["click"] = async (...positions) => {
    for (const position of positions) await mouse.click(...(await placeOf(position)));
    await rest();
  };
  const press: Sketcher["press"] = async (...keys) => {
    for (const key of keys) {
      await keyboard.press(key);
      await rest();
    }
  };
  return {
    placeOf,
    hover,
    click,
    press,
    async tool(key) {
      // Two letters in quick succession would open the command search; a press of the mouse parts them.
      await page.evaluate(() => window.dispatchEvent(new PointerEvent("pointerdown")));
      await press(key);
      await overlay.waitFor();
    },
    async doubleClick(position) {
      await mouse.dblclick(...(await placeOf(position)));
      await rest();
    },
    async drag(from, to, button = "left") {
      const end = await placeOf(to);
      await hover(from);
      await mouse.down({ button });
      await mouse.move(...end, { steps: 4 });
      await mouse.up({ button });
      await rest();
    },
    async select(...positions) {
      if ((await overlay.getAttribute("data-tool")) !== "select") await press("Escape");
      await click(...positions.slice(0, 1));
      await keyboard.down("Shift");
      await click(...positions.slice(1));
      await keyboard.up("Shift");
    },
    async type(...texts) {
      for (const text of texts) {
        await keyboard.type(text);
        await press("Enter");
      }
    },
    async stroke(places) {
      const devices = await page.context().newCDPSession(page);
      const send = (type: "mousePressed" | "mouseMoved" | "mouseReleased", [x, y]: Place) =>
        devices.send("Input.dispatchMouseEvent", {
          type,
          x,
          y,
          pointerType: "pen",
          button: "left",
          buttons: type === "mouseReleased" ? 0 : 1,
          force: 0.5,
        });
      // They arrive in order; waiting for each would take a frame.
      await Promise.all([
        ...places.map((place, k) => send(k === 0 ? "mousePressed" : "mouseMoved", place)),
        ...places.slice(-1).map((place) => send("mouseReleased", place)),
      ]);
      await devices.detach();
      await rest();
    },
    async finish() {
      await page.getByRole("button", { name: "Finish sketch", exact: true }).click();
      await overlay.waitFor({ state: "detached" });
    },
  };
}
