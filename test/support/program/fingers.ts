// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import type { Locator, Page } from "playwright-core";

type Place = readonly [x: number, y: number];

/** A hand on a touch screen. */
export interface Fingers {
  /** Puts one finger down on each place, and lifts them at once. */
  readonly tapAt: (...places: readonly Place[]) => Promise<void>;
  readonly tap: (...controls: readonly Locator[]) => Promise<void>;
}

/** Turns the window into a touch screen, without a mouse. */
export async function fingersOn(page: Page): Promise<Fingers> {
  const screen = await page.context().newCDPSession(page);
  await screen.send("Emulation.setTouchEmulationEnabled", { enabled: true, maxTouchPoints: 5 });
  await page.waitForSelector(":root[data-ov-touch]", { state: "attached" });

  const tapAt: Fingers["tapAt"] = async (...places) => {
    const touchPoints = places.map(([x, y], id) => ({ id, x, y }));
    await screen.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
    await screen.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  };
  return {
    tapAt,
    async tap(...controls) {
      for (const control of controls) {
        // Waits until it rests and nothing covers it.
        await control.click({ trial: true });
        const box = await control.boundingBox();
        if (!box) throw new Error(`${control.toString()} is gone`);
        await tapAt([box.x + box.width / 2, box.y + box.height / 2]);
      }
    },
  };
}
