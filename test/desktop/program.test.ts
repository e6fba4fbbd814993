/*
 * Runs the desktop program as a process of its own and checks its life from start to end: which
 * file it opens, how a second start reaches the first, what becomes of unsaved work, and how it
 * takes crashes, signals and a missing screen. Each test creates its own app home, starts or
 * launches the program there and drives the page if there is one. It then judges by the page, the
 * exit code, the output or the files in the home's data folder.
 */
import { existsSync, mkdirSync, readFileSync, readlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { expect, it, onTestFinished } from "vitest";

import { findChromium } from "../../scripts/find-chromium.mjs";
import { type AppHome, createAppHome } from "../support/program/start-app.ts";

import { hang } from "./hang.ts";
import { leaveUnsavedWork, projectText } from "./unsaved-work.ts";

const LONGEST_START_MS = 10_000;

const logOf = ({ dataFolder }: AppHome): string => readFileSync(join(dataFolder, "logs", "korvath.log"), "utf8");

it("opens the file that it is started with, and later those of other starts", async () => {
  const home = createAppHome();
  const parts = join(home.folder, "parts");
  mkdirSync(parts);
  writeFileSync(join(home.folder, "bracket.orvk"), projectText("Bracket of mine"));
  writeFileSync(join(parts, "Deckel.ORVK"), projectText("Deckel"));

  // The flag is passed over and the first file is opened. The second file does not even exist,
  // which must not matter.
  const { page, ended } = await home.start(["--flag", "bracket.orvk", "ignored.orvk"]);
  await page.waitForSelector("role=heading[level=1][name='Bracket of mine']");
  // Started from another folder with a bare name, which has to be resolved there and not where the
  // first program runs. The second process ends with 0, and the window of the first shows the
  // project.
  const second = home.launch(["Deckel.ORVK"], parts);
  expect(await second.ended).toBe(0);
  await page.waitForSelector("role=heading[level=1][name='Deckel']");
  await page.waitForSelector("[data-kernel-status=ready]");

  await page.click("[aria-label=Close]");
  expect(await ended).toBe(0);
  expect(existsSync(join(home.dataFolder, "instance"))).toBe(false);
});

it("asks about unsaved work before it ends", async () => {
  const home = createAppHome();
  const saved = join(home.folder, "saved.orvk");
  leaveUnsavedWork(home, "Rescued");
  const { page, ended, process } = await home.start();
  await page.click("button:text-is('Recover')");
  await page.waitForSelector("role=heading[level=1][name='Rescued •']");

  process.kill("SIGINT");
  await page.waitForSelector("text=Rescued has unsaved changes. Save before closing?");
  // Cancel keeps the program alive after the signal, so that closing the window can raise the
  // question again.
  await page.click("button:text-is('Cancel')");
  await page.click("[aria-label=Close]");
  home.answerDialog(saved);
  await page.click("button:text-is('Save')");
  expect(await ended).toBe(0);
  expect(JSON.parse(readFileSync(saved, "utf8"))).toMatchObject({ projectName: "Rescued" });
  expect(existsSync(join(home.dataFolder, "korvath-recovery.json"))).toBe(false);
});

it("loads a page that has crashed again, which offers the unsaved work", async () => {
  const home = createAppHome();
  leaveUnsavedWork(home, "Rescued");
  const { page, reconnect, ended } = await home.start();
  await page.waitForSelector("text=Recover unsaved work?");
  // Waited for before the crash is provoked, or the event could be missed. The command itself is
  // not awaited, since the page dies before it can answer; `catch` swallows its failure.
  const crashed = page.waitForEvent("crash");
  const devTools = await page.context().newCDPSession(page);
  devTools.send("Page.crash").catch(() => {});
  await crashed;

  const next = await reconnect();
  await next.click("button:text-is('Discard')");
  await next.click("[aria-label=Close]");
  expect(await ended).toBe(0);
});

it(
  "opens a saved project again after the page has crashed, and logs what ends unexpectedly",
  { timeout: 120_000 },
  async () => {
    const home = createAppHome();
    writeFileSync(join(home.folder, "bracket.orvk"), projectText("Bracket of mine"));
    const { page, reconnect, ended } = await home.start(["bracket.orvk"]);
    await page.waitForSelector("role=heading[level=1][name='Bracket of mine']");
    await page.waitForSelector("[data-kernel-status=ready]");
    const crashed = page.waitForEvent("crash");
    (await page.context().newCDPSession(page)).send("Page.crash").catch(() => {});
    await crashed;
    const next = await reconnect();
    await next.waitForSelector("role=heading[level=1][name='Bracket of mine']");

    // Chromium's lock is a link to the host name and the process id, such as "my-host-4242". The
    // name may hold hyphens itself, so only the last part counts, here 4242.
    const browser = readlinkSync(join(home.dataFolder, "browser", "SingletonLock"))
      .split("-")
      .at(-1);
    // This is the test's own `process`, as the program's is not taken out above. The signal hits
    // the browser alone and leaves the program to notice.
    process.kill(Number(browser), "SIGKILL");
    expect(await ended).toBe(1);
    // A dot does not match a line break, so the three messages must stand on successive lines in
    // this order.
    expect(logOf(home)).toMatch(/The page has crashed.*\n.*The browser has ended unexpectedly.*\n.*failed after/);
  },
);

it("ends at a second signal while the page hangs, and keeps the recovery copy", async () => {
  const home = createAppHome();
  leaveUnsavedWork(home, "Rescued");
  const { page, process, ended } = await home.start();
  await page.click("button:text-is('Recover')");
  await page.waitForSelector("role=heading[level=1][name='Rescued •']");
  // With the page hung, no question about unsaved work can be answered there; the second signal
  // must end the program without it.
  await hang(page);
  process.kill("SIGINT");
  process.kill("SIGTERM");
  await ended;
  expect(logOf(home)).toContain("A second signal");
  expect(readFileSync(join(home.dataFolder, "korvath-recovery.json"), "utf8")).toContain("Rescued");
});

it(
  "says in a sentence that the running copy is frozen, and that a file is not there",
  { timeout: 120_000 },
  async () => {
    const home = createAppHome();
    // A stopped process still exists but cannot answer, unlike one that was killed.
    (await home.start()).process.kill("SIGSTOP");
    const { ended, output } = home.launch(["typo.orvk"]);
    expect(await ended).toBe(1);
    const lines = [
      `Could not open ${join(home.folder, "typo.orvk")}: there is no such file`,
      "Korvath is running already, but it does not answer",
    ];
    await expect.poll(output).toBe(lines.map((line) => `[main] ${line}\n`).join(""));
    expect(logOf(home)).toContain(lines[0]);
  },
);

it("starts again at once after it was killed", async () => {
  const home = createAppHome();
  const killed = await home.start();
  // SIGKILL leaves the program no chance to tidy up, so the next start must cope with whatever the
  // dead one left behind.
  killed.process.kill("SIGKILL");
  await killed.ended;
  const next = await home.start();
  await next.page.click("[aria-label=Close]");
  expect(await next.ended).toBe(0);
});

it("serves the page and the project to any browser where there is no screen", async () => {
  const home = createAppHome();
  writeFileSync(join(home.folder, "bracket.orvk"), projectText("Bracket of mine"));
  const { output } = home.launch(["bracket.orvk"], home.folder, {
    KORVATH_HEADLESS: "0",
    DISPLAY: "",
    WAYLAND_DISPLAY: "",
  });
  await expect.poll(output, { timeout: LONGEST_START_MS }).toContain("There is no screen for a window: open http");
  const address = /http\S+/.exec(output())?.[0] ?? "";
  expect(await (await fetch(address)).text()).toContain("<title>Orvane:CAD Korvath</title>");
  expect((await fetch(new URL("/project/guessed", address))).ok).toBe(false);

  const browser = await chromium.launch({ executablePath: findChromium() ?? "" });
  onTestFinished(() => browser.close());
  const phone = await browser.newPage({ viewport: { width: 390, height: 800 }, isMobile: true });
  await phone.goto(address);
  await phone.waitForSelector("role=heading[level=1][name='Bracket of mine']", { state: "attached" });
  // Content that needed more room than the phone has could make the layout wider than the 390
  // pixels of the viewport.
  expect(await phone.evaluate(() => document.documentElement.clientWidth)).toBe(390);
});

it("tells why the browser could not show the window", async () => {
  const home = createAppHome();
  const browser = join(home.folder, "browser");
  // Takes the place of the browser: it writes one line to stderr and fails, and that line has to
  // turn up in the program's own output.
  writeFileSync(browser, "#!/bin/sh\necho no such library >&2; exit 127", { mode: 0o755 });
  const { ended, output } = home.launch([], home.folder, { CHROMIUM_PATH: browser });
  expect(await ended).toBe(1);
  expect(output()).toContain("The browser could not open the window\nno such library");
});
