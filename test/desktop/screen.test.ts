/*
 * Runs the program in a real window on an X screen that nobody sees, and checks what needs a
 * window manager and input from outside the page: moving and sizing by the title bar, browser
 * shortcuts that must do nothing, and closing while the page hangs. startOnScreen sets up a test
 * in a fixed order: unsaved work, Xvfb, openbox on the screen number that Xvfb reports, and then
 * the program. The tests send input with xdotool and read the window back with xwininfo and xprop,
 * so the screen's facts are held against the page's.
 */
import { execFileSync, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { existsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

import { findChromium } from "../../scripts/find-chromium.mjs";
import { lacksJudge } from "../support/judges/judges.mjs";
import { type AppHome, createAppHome, NOBODY } from "../support/program/start-app.ts";

import { hang } from "./hang.ts";
import { leaveUnsavedWork } from "./unsaved-work.ts";

const lacksScreen = lacksJudge("xvfb", "openbox", "xdotool", "x11-utils");
const PATIENTLY = { timeout: 20_000 };

/** On a busy machine it sometimes never takes the new screen, and is then started again. */
async function startWindowManager(screen: string, triesLeft = 2): Promise<void> {
  const env = { ...process.env, DISPLAY: screen };
  const manager = spawn("openbox", [], { env, stdio: "ignore" });
  onTestFinished(() => void manager.kill());
  // The root window has this property with a window id once a window manager has taken the screen.
  // Before that xprop prints a message without "0x", and the poll goes on.
  const itsWindow = (): string =>
    execFileSync("xprop", ["-root", "_NET_SUPPORTING_WM_CHECK"], { encoding: "utf8", env });
  try {
    await expect.poll(itsWindow, { timeout: 10_000 }).toContain("0x");
  } catch (error) {
    // Killed outright, so that a late manager cannot compete with the next one for the screen.
    // Counting triesLeft down through 2, 1 and 0 gives three attempts, and the last passes its
    // error on.
    manager.kill("SIGKILL");
    if (triesLeft === 0) throw error;
    await startWindowManager(screen, triesLeft - 1);
  }
}

/** Starts a screen that nobody sees, with a window manager. Answers its name. */
async function startScreen(): Promise<string> {
  // Without `-noreset` it starts anew whenever its last client leaves.
  const screen = spawn("Xvfb", ["-displayfd", "1", "-noreset", "-screen", "0", "1600x1000x24"], {
    stdio: ["ignore", "pipe", "ignore"],
  });
  onTestFinished(() => void screen.kill());
  // With -displayfd, Xvfb picks a free number itself and writes it once clients can connect, so
  // tests do not collide and no polling is needed. "99" and a line end become ":99".
  const [number] = await once(screen.stdout, "data");
  const name = `:${String(number).trim()}`;
  await startWindowManager(name);
  return name;
}

/** The program in a real window, started by an ordinary user, with unsaved work. */
async function startOnScreen() {
  const home = createAppHome({ ordinaryUser: true });
  leaveUnsavedWork(home, "Rescued");
  const screen = await startScreen();
  const run = (tool: string, ...args: (string | number)[]): string =>
    execFileSync(tool, args.map(String), { encoding: "utf8", env: { ...process.env, DISPLAY: screen } });
  const windows = (): string[] => run("xprop", "-root", "_NET_CLIENT_LIST").match(/0x\w+/g) ?? [];
  const app = await home.start([], {
    DISPLAY: screen,
    WAYLAND_DISPLAY: "",
    KORVATH_HEADLESS: "0",
    ...sandboxOfMachine(home),
  });
  await app.page.click("button:text-is('Recover')");
  await app.page.waitForSelector("role=heading[level=1][name='Rescued •']");
  const [window = ""] = windows();
  /** As the screen has it, whatever the page believes. */
  const bounds = () => {
    const facts = run("xwininfo", "-id", window);
    // Reads lines such as "Width: 1600". A name that is not found gives NaN, not an error.
    const fact = (name: string): number => Number(new RegExp(`${name}: +(\\S+)`).exec(facts)?.[1]);
    return {
      x: fact("Absolute upper-left X"),
      y: fact("Absolute upper-left Y"),
      width: fact("Width"),
      height: fact("Height"),
    };
  };
  return { ...app, home, run, window, windows, bounds };
}

/** Containers often deny the browser the namespaces of its sandbox. */
function sandboxOfMachine({ folder }: AppHome): NodeJS.ProcessEnv {
  // Root may be allowed namespaces that an ordinary user is denied, so as root the trial below
  // runs as NOBODY.
  const user = process.getuid?.() === 0 ? { uid: NOBODY, gid: NOBODY } : {};
  // Runs `true` in new namespaces as a trial. A missing unshare has the status null and so leads
  // to the wrapper too.
  if (spawnSync("unshare", ["--user", "--map-root-user", "--pid", "--net", "--fork", "true"], user).status === 0)
    return {};
  const browser = join(folder, "browser");
  // With exec the browser takes the place of the shell, so signals and the exit code are its own.
  writeFileSync(browser, `#!/bin/sh\nexec "${findChromium()}" --no-sandbox "$@"`, { mode: 0o755 });
  return { CHROMIUM_PATH: browser };
}

it.skipIf(lacksScreen)("has its title bar at the top edge, which moves and maximises the window", async () => {
  const { page, run, window, bounds } = await startOnScreen();
  // Four zeros mean that the window manager adds no frame around the window.
  expect(run("xprop", "-id", window, "_NET_FRAME_EXTENTS", "WM_NAME")).toMatch(/= 0, 0, 0, 0\n.*"Orvane:CAD Korvath"/);
  const { x, y, width, height } = bounds();
  // A bar of the browser's would take its height from the page.
  await expect.poll(() => page.evaluate(() => [innerHeight, screenY]), PATIENTLY).toEqual([height, y]);
  expect(await page.locator(".kor-title-bar").boundingBox()).toMatchObject({ x: 0, y: 0, width });

  // Grabs the bar 17 pixels below the top edge and pulls by (30, 20); the window has to follow by
  // just as much.
  run("xdotool", "mousemove", x + 400, y + 17, "mousedown", 1, "mousemove", x + 430, y + 37);
  await expect.poll(bounds, PATIENTLY).toEqual({ x: x + 30, y: y + 20, width, height });
  run("xdotool", "mouseup", 1);

  // The window now begins at y + 20, so y + 37 is again 17 pixels below its top edge.
  run("xdotool", "mousemove", x + 600, y + 37, "click", "--repeat", 2, "--delay", 20, 1);
  await expect.poll(bounds, PATIENTLY).toEqual({ x: 0, y: 0, width: 1600, height: 1000 });
  await page.waitForSelector("[aria-label=Restore]");
  // Dragging a maximised window gives it back its former size under the pointer. It was grabbed in
  // the middle, at 800 of 1600, so at 820 its left edge is at 820 - width / 2, and its top at 77 -
  // 17 = 60.
  run("xdotool", "mousemove", 800, 17, "mousedown", 1, "mousemove", 820, 77);
  await expect.poll(bounds, PATIENTLY).toEqual({ x: 820 - width / 2, y: 60, width, height });
  run("xdotool", "mouseup", 1);
  await page.waitForSelector("[aria-label=Maximize]");

  run("xdotool", "mousemove", bounds().x + 1, 400);
  await expect.poll(() => page.evaluate(() => getComputedStyle(document.body).cursor), PATIENTLY).toBe("w-resize");
  // Asks for less than the window allows; it has to stop at 960 by 600.
  run("xdotool", "windowsize", window, 600, 400);
  await expect.poll(bounds, PATIENTLY).toMatchObject({ width: 960, height: 600 });
});

it.skipIf(lacksScreen)("is a window without a browser's ways", async () => {
  const { page, ended, run, window, windows } = await startOnScreen();
  const keys = ["ctrl+t", "ctrl+shift+n", "F5", "ctrl+r", "ctrl+w", "F12", "alt+Left", "shift+Escape"];
  run("xdotool", "key", ...keys, "ctrl+n");
  // The page's own Ctrl+N asks about the unsaved work, in a dialog that keeps the keys to itself.
  const question = page.locator("button:text-is('Don’t save')");
  await question.waitFor();
  run("xdotool", "key", ...keys, "Escape");
  await question.waitFor({ state: "detached" });
  // That nothing happens cannot be polled for, so a window opened by a key gets half a second to
  // appear.
  await page.waitForTimeout(500);
  expect(windows()).toEqual([window]);
  expect(await page.textContent("h1")).toBe("Rescued •");

  run("xdotool", "key", "alt+F4");
  await page.click("button:text-is('Don’t save')");
  expect(await ended).toBe(0);
});

it.skipIf(lacksScreen)("ends when it is closed again and again while the page hangs", async () => {
  const { page, process, run, home, output } = await startOnScreen();
  // The frame that hears of a close in the page's place.
  const frames = await page.context().newCDPSession(page);
  // This frame has to be there before the hang, as a page that hangs can no longer load it.
  await expect
    .poll(async () => (await frames.send("Target.getTargets")).targetInfos.map(({ url }) => url), PATIENTLY)
    .toContain("about:srcdoc");
  await hang(page);
  // `process` is the program's here, not Node's global. Its exitCode is null as long as it runs,
  // so the poll sends another Alt+F4 every three seconds until it ends.
  const closeAndLook = (): number | null => {
    run("xdotool", "key", "alt+F4");
    return process.exitCode;
  };
  await expect.poll(closeAndLook, { timeout: 30_000, interval: 3000 }).not.toBeNull();
  expect(output()).toContain("The page does not answer");
  expect(existsSync(join(home.dataFolder, "korvath-recovery.json"))).toBe(true);
});
