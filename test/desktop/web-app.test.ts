/*
 * Runs the web app in a real browser against the assistant bridge, with a scripted agent behind
 * it. The program serves the page, the bridge starts as a single file in its own folder, and the
 * two are paired by the code that the bridge prints. The bridge listens on a free port, while the
 * page keeps asking for the default one, so the browser is told to map one to the other. Each
 * helper registers its own clean-up, and the tests send prompts that the script knows.
 */
import { spawn } from "node:child_process";
import { copyFileSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { expect, inject, it, onTestFinished } from "vitest";

import { BRIDGE_DEFAULT_PORT } from "#interface/host/bridge-address.ts";

import { findChromium } from "../../scripts/find-chromium.mjs";
import { writeAgentScript } from "../support/agents/agent-script.ts";
import { removeFolder } from "../support/files/remove-folder.ts";
import { createAppHome } from "../support/program/start-app.ts";

/** Starts the file that the web app offers, alone in a folder. */
async function startBridge(webApp: string) {
  const folder = mkdtempSync(join(tmpdir(), "korvath-one-file-"));
  copyFileSync(join(inject("appFolder"), "renderer", "assistant-bridge.mjs"), join(folder, "assistant-bridge.mjs"));
  // The system picks the real port, yet the page addresses the default one, so that is the host
  // the bridge has to allow.
  const options = [
    "--port",
    "0",
    "--allow-origin",
    new URL(webApp).origin,
    "--allow-host",
    `127.0.0.1:${BRIDGE_DEFAULT_PORT}`,
  ];
  // Each prompt has its list of steps: a text is said, a call is made, and a wait lasts that many
  // milliseconds. "Never end" has nothing to say after its wait, so it stays busy for the test
  // that kills the bridge.
  const script = writeAgentScript(folder, {
    "Build a plate": [{ call: "orvk_call", arguments: { method: "document.get" } }, "There it is."],
    "Add a hole": ["Drilled."],
    "Take your time": [{ wait: 5000 }, "Done at last."],
    "Never end": [{ wait: 20_000 }],
  });
  // This env replaces the whole environment, so the bridge sees the temporary folder as its home
  // and not the one of whoever runs the tests.
  const bridge = spawn(process.execPath, ["assistant-bridge.mjs", ...options], {
    cwd: folder,
    env: { HOME: folder, ...script },
    stdio: ["ignore", "pipe", "inherit"],
  });
  let output = "";
  // Output can arrive in pieces of any length, so it is gathered and searched as a whole.
  bridge.stdout.on("data", (text: Buffer) => (output += text.toString()));
  onTestFinished(async () => {
    bridge.kill("SIGTERM");
    // A bridge that died of SIGKILL has its signalCode set and will not emit exit again, so
    // waiting for it would hang.
    if (bridge.signalCode === null) await new Promise((resolve) => bridge.once("exit", resolve));
    await removeFolder(folder);
  });
  const find = async (pattern: RegExp): Promise<string> => {
    await expect.poll(() => output).toMatch(pattern);
    return pattern.exec(output)?.[1] ?? "";
  };
  const kill = (): void => void bridge.kill("SIGKILL");
  // The line break in the second pattern makes sure that the port has been printed to its last
  // digit.
  return { code: await find(/web app: (\d{4} \d{4})/u), port: await find(/:(\d+)\n/u), kill };
}

/** The page as the program serves it to browsers. Answers where that is. */
async function servePage(): Promise<string> {
  const home = createAppHome();
  // Headless mode is off and no display is named, and in that case the program prints an address
  // to open.
  const { output } = home.launch([], home.folder, { KORVATH_HEADLESS: "0", DISPLAY: "", WAYLAND_DISPLAY: "" });
  await expect.poll(output).toMatch(/open http\S+/u);
  return /http\S+/u.exec(output())?.[0] ?? "";
}

/** The web app in a browser, paired with a bridge. */
async function pairWebApp() {
  const address = await servePage();
  const { code, port, kill } = await startBridge(address);
  // The mapping changes where the connection goes but not the address the page uses.
  const browser = await chromium.launch({
    executablePath: findChromium() ?? "",
    args: [`--host-resolver-rules=MAP 127.0.0.1:${BRIDGE_DEFAULT_PORT} 127.0.0.1:${port}`],
  });
  onTestFinished(() => browser.close());
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  page.setDefaultTimeout(20_000);
  const complaints: string[] = [];
  page.on("console", (message) => message.type() === "error" && complaints.push(message.text()));
  // Once there is a listener, Playwright leaves a dialog open until it is answered, and the page
  // would stand still.
  page.on("dialog", (question) => void question.accept());
  await page.goto(address);
  await openAssistant(page);
  await page.getByLabel("Pairing code").fill(code);
  await page.getByRole("button", { name: "Connect" }).click();
  return { page, complaints, killBridge: kill };
}

async function openAssistant(page: Page): Promise<void> {
  await page.getByRole("button", { name: "New project" }).click();
  await page.getByRole("button", { name: "Assistant", exact: true }).click();
}

async function send(page: Page, message: string): Promise<void> {
  await page.getByLabel("Agent prompt").fill(message);
  await page.getByRole("button", { name: "Send" }).click();
}

it("pairs the web app with the bridge, whose agent builds in the page, also after that was loaded again", async () => {
  const { page, complaints } = await pairWebApp();
  await send(page, "Build a plate");
  await page.getByText("There it is.").waitFor();

  // No code is entered after this, so the pairing has to outlive the reload.
  await page.reload();
  await openAssistant(page);
  await send(page, "Add a hole");
  await page.getByText("Drilled.").waitFor();
  expect(complaints).toEqual([]);
});

it("lets a tab and its copy work side by side, and tells both when the bridge was killed", async () => {
  const { page, killBridge } = await pairWebApp();
  await send(page, "Take your time");
  // The wait for the popup begins before the page opens it, or the event could be missed. The void
  // keeps the window object from being sent back as the result.
  const [copy] = await Promise.all([page.waitForEvent("popup"), page.evaluate(() => void open(location.href))]);
  await openAssistant(copy);
  await send(copy, "Add a hole");
  await copy.getByText("Drilled.").waitFor();
  // This agent waits 5 seconds, and the copy gets its answer without standing in line behind it.
  await page.getByText("Done at last.").waitFor();

  await send(copy, "Never end");
  // The button shows that the agent is at work, so the kill hits a running prompt.
  await copy.getByRole("button", { name: "Stop", exact: true }).waitFor();
  // SIGKILL leaves the bridge no time to say goodbye, so the tabs have to notice the loss
  // themselves.
  killBridge();
  for (const tab of [page, copy]) await tab.getByText("The assistant bridge has stopped.").waitFor();
});
