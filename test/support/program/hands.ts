// oxlint-disable no-await-in-loop -- each key depends on where the one before it led
import type { Locator, Page } from "playwright-core";

/** Far more than any control is away from any other. */
const MOST_KEYS = 150;

/** The two ways in which a user works a control. */
export interface Hands {
  readonly press: (control: Locator) => Promise<void>;
  /** Replaces a field's text. */
  readonly fill: (field: Locator, text: string) => Promise<void>;
  readonly select: (list: Locator, option: string) => Promise<void>;
}

async function retype(page: Page, text: string): Promise<void> {
  await page.keyboard.press("Control+A");
  await page.keyboard.type(text);
}

export const byMouse = (page: Page): Hands => ({
  press: (control) => control.click(),
  async fill(field, text) {
    // A second click into a number field would call up the keypad.
    if (!(await field.evaluate((input) => input === document.activeElement))) await field.click();
    await retype(page, text);
  },
  async select(list, option) {
    await list.click();
    await page.getByRole("option", { name: option }).click();
  },
});

/** The key that leads towards the control; null when it has the focus. Runs in the page. */
function keyTowards(control: Element): string | null {
  const focused = document.activeElement;
  if (focused === control) return null;
  const share = (group: string): boolean => control.closest(group)?.contains(focused) ?? false;
  if (share("[role=menu]")) return "ArrowDown";
  if (share("[role=menubar], [role=radiogroup]")) return "ArrowRight";
  const row = ".kor-step, [role=treeitem]";
  if (focused?.closest(row) && control.closest(row) && share("section") && !share(row)) {
    return focused.matches("[data-row-key]") ? "ArrowDown" : "Shift+Tab";
  }
  const isBehind = focused && control.compareDocumentPosition(focused) & Node.DOCUMENT_POSITION_FOLLOWING;
  return isBehind ? "Shift+Tab" : "Tab";
}

/** Never sets the focus by script: a control that Tab and the arrows don't reach fails the test. */
export function byKeys(page: Page): Hands {
  const reach = async (control: Locator): Promise<void> => {
    for (let count = 0; count < MOST_KEYS; count++) {
      const key = await control.evaluate(keyTowards);
      if (key === null) return;
      await page.keyboard.press(key);
    }
    throw new Error(`No key leads to ${control.toString()}`);
  };
  const press = async (control: Locator): Promise<void> => {
    await reach(control);
    await page.keyboard.press("Enter");
  };
  return {
    press,
    async fill(field, text) {
      await reach(field);
      await retype(page, text);
    },
    async select(list, option) {
      await press(list);
      const id = await page.getByRole("option", { name: option }).getAttribute("id");
      const highlighted = page.locator(`[aria-activedescendant="${id}"]`);
      for (let count = 0; count < MOST_KEYS && (await highlighted.count()) === 0; count++) {
        await page.keyboard.press("ArrowDown");
      }
      await page.keyboard.press("Enter");
    },
  };
}
