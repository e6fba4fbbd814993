import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { expect, it, onTestFinished } from "vitest";

import { lacksJudge } from "#test/support/judges/judges.mjs";
import { createAppHome } from "#test/support/program/start-app.ts";

import { leaveUnsavedWork } from "./unsaved-work.ts";

/** Starts a screen that nobody sees, with a window manager. Answers its name. */
async function startScreen(): Promise<string> {
  const screen = spawn("Xvfb", ["-displayfd", "1", "-screen", "0", "1600x1000x24"], {
    stdio: ["ignore", "pipe", "ignore"],
  });
  onTestFinished(() => void screen.kill());
  const [number] = await once(screen.stdout, "data");
  const name = `:${String(number).trim()}`;
  const manager = spawn("openbox", [], { env: { ...process.env, DISPLAY: name }, stdio: "ignore" });
  onTestFinished(() => void manager.kill());
  return name;
}

it.skipIf(lacksJudge("xvfb", "openbox", "xdotool", "x11-utils"))("is a window without a browser's ways", async () => {
  const home = createAppHome();
  leaveUnsavedWork(home, "Rescued");
  const screen = await startScreen();
  const run = (tool: string, ...args: string[]): string =>
    execFileSync(tool, args, { encoding: "utf8", env: { ...process.env, DISPLAY: screen } });
  const windows = (): string[] => run("xprop", "-root", "_NET_CLIENT_LIST").match(/0x\w+/g) ?? [];

  const { page, ended } = await home.start([], { DISPLAY: screen, WAYLAND_DISPLAY: "", KORVATH_HEADLESS: "0" });
  await page.click("button:text-is('Recover')");
  const [window = ""] = windows();
  expect(run("xprop", "-id", window, "_NET_FRAME_EXTENTS", "WM_NAME")).toMatch(/= 0, 0, 0, 0\n.*"Orvane:CAD Korvath"/);

  const place = () => page.evaluate(() => [screenX, screenY] as const);
  const [x, y] = await place();
  run("xdotool", "mousemove", String(x + 400), String(y + 17), "mousedown", "1");
  run("xdotool", "mousemove_relative", "--sync", "--", "30", "20", "mouseup", "1");
  await expect.poll(place).toEqual([x + 30, y + 20]);

  run("xdotool", "key", "ctrl+n", "ctrl+t", "ctrl+shift+n", "F5", "ctrl+r", "ctrl+w", "F12", "alt+Left");
  await page.waitForTimeout(500);
  expect(windows()).toEqual([window]);
  expect(await page.textContent("h1")).toBe("Rescued •");

  run("xdotool", "key", "alt+F4");
  await page.click("button:text-is('Don’t save')");
  expect(await ended).toBe(0);
});
