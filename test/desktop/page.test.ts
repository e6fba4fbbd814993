/*
 * Drives the real window to test the two borders of its page. The first test tries links, a form,
 * a popup and a change of location, and then expects the one page at its old address. The second
 * sends data through the bridge, out to an exported file and to the recovery copy and back, and
 * compares it with what was sent.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { createAppHome } from "../support/program/start-app.ts";

it("keeps the window on its page, whatever that page tries", async () => {
  const { page } = await createAppHome().start();
  const address = page.url();
  await page.evaluate(() => {
    const link = document.createElement("a");
    const form = document.createElement("form");
    document.body.append(link, form);
    link.href = "https://example.com/";
    link.click();
    link.dispatchEvent(new MouseEvent("click", { ctrlKey: true, bubbles: true, cancelable: true }));
    link.target = "_blank";
    link.click();
    form.action = "https://example.com/";
    form.submit();
    open("https://example.com/");
    location.href = "/assets/";
  });
  // Time enough for any of it to happen.
  await page.waitForTimeout(500);
  expect(
    page
      .context()
      .pages()
      .map((each) => each.url()),
  ).toEqual([address]);
  // An unchanged address doesn't rule out that the page was loaded anew. The form was added by
  // script, so finding it shows that this is still the same document.
  expect(await page.locator("form").count()).toBe(1);

  // The development server has the page load again.
  await page.evaluate(() => location.reload());
  await page.waitForSelector("form", { state: "detached" });
  await page.waitForSelector("[data-kernel-status=ready]");
});

it("carries large texts and bytes between page and program, in order", async () => {
  const home = createAppHome();
  const { page } = await home.start();
  const file = join(home.folder, "part.stl");
  home.answerDialog(file);
  const results = await page.evaluate(async () => {
    const bridge = window.korvath;
    if (!bridge) throw new Error("The page has no bridge");
    const { project } = bridge;
    // Quotes grow the most on their way through JSON.
    const text = `"\\ü😀\u2028`.repeat(1_000_000);
    const bytes = new Uint8Array(200_000).map((_, index) => index);
    const place = await project.exportDialog("part.stl", [{ name: "STL", extensions: ["stl"] }]);
    // A view that starts at byte 1 of a buffer twice as long: sending the whole buffer in its
    // place would give a file of the wrong length and start.
    await project.writeBinary(place?.path ?? "", bytes.subarray(1, 100_001));

    // Not awaited, so that the clearing is asked for while the large text is still on its way. If
    // the clearing overtook it, the text would be read back here instead of null.
    void project.writeRecovery(text);
    await project.clearRecovery();
    const cleared = await project.readRecovery();
    await project.writeRecovery(text);
    const kept = await project.readRecovery();
    const refusal = await project.save("/etc/passwd", "x").catch((error: Error) => error.message);
    return { cleared, isKept: kept?.text === text, refusal };
  });
  expect(results).toEqual({
    cleared: null,
    isKept: true,
    refusal: "Path was not obtained from an open/save/export dialog",
  });
  expect(readFileSync(file)).toEqual(Buffer.from(new Uint8Array(100_000).map((_, index) => index + 1)));
});
