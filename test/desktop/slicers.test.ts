/*
 * Follows a model from the program into slicers: opened in one as a separate program, sliced by
 * OrcaSlicer with chosen presets, and handed on to Bambu Connect. The programs it calls are small
 * scripts in the test's home, which leave files there as proof of what they were given. The first
 * slicer is kept running until the end, because the last step kills the program and checks that
 * the slicer lives on.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";

import { lacksJudge } from "../support/judges/judges.mjs";
import { runJudge } from "../support/judges/run-judge.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { CHOICE, installOrca, isRunning, PRINTER, writeProgram } from "../support/slicers/installed-orca.ts";

const PATIENT = { timeout: 45_000 };

it.skipIf(lacksJudge("prusa-slicer"))("hands a model to a slicer and slices it", { timeout: 600_000 }, async () => {
  const home = createAppHome();
  const { folder } = home;
  const { orcaPath, saveUserPreset } = installOrca(folder);
  saveUserPreset("process", "Crashing", { inherits: CHOICE.process, stand_in: "crash" });
  // The file is written under another name and then renamed, so that whoever waits for `started`
  // finds it complete. exec keeps the process id, so the one written down stays that of the
  // sleeping program.
  const slicer = writeProgram(join(folder, "my-slicer"), 'echo "$$ $1" > ~/new; mv ~/new ~/started; exec sleep 600');
  writeProgram(join(folder, ".programs", "xdg-open"), 'echo "$1" > ~/opened');
  const app = await home.start([], { TMPDIR: folder });
  const { page } = app;
  const press = (name: string) => page.getByRole("button", { name, exact: true }).last().click();
  const sees = (text: string | RegExp) => page.getByText(text).first().waitFor();
  const runCommand = async (name: string) => {
    await page.getByRole("menuitem", { name: "File", exact: true }).click();
    await page.getByRole("menuitem", { name }).click();
  };
  const choose = async (list: string, name: string) => {
    await page.getByLabel(list, { exact: true }).click();
    await page.getByRole("option", { name }).click();
  };
  await page.waitForSelector("[data-kernel-status=ready]");
  await press("Bracket");
  await page.locator("[data-home-screen]").waitFor({ state: "detached" });

  await runCommand("Open in Slicer");
  await sees("No slicer found.");
  home.answerDialog(slicer);
  await press("Add slicer…");
  await sees(slicer);
  home.answerDialog(orcaPath);
  await press("Add slicer…");
  await sees(orcaPath);
  await press("Open in Slicer");
  await sees("Opened in my-slicer.");
  await vi.waitUntil(() => existsSync(join(folder, "started")), PATIENT);
  const [pid, model = ""] = readFileSync(join(folder, "started"), "utf8").trim().split(" ");
  // The slicer is meant to outlive the program, so the test itself has to end it.
  onTestFinished(() => void process.kill(Number(pid)));
  expect(runJudge("prusa-slicer", "--info", model)).toContain("manifold = yes");

  await runCommand("Slice with OrcaSlicer…");
  await choose("Printer preset", PRINTER);
  await choose("Process preset", CHOICE.process);
  await press("Slice");
  await sees("G-code matches the chosen presets.");
  await choose("Process preset", "Crashing (yours)");
  await press("Slice");
  // By the shell's convention 137 is 128 + 9, a program ended by SIGKILL.
  await sees("OrcaSlicer could not slice the model (exit code 137).");
  await sees("Printer Acme One · Nozzle 0.4 mm · PETG 250 °C, bed 80 °C");
  await page.keyboard.press("Escape");
  await page.getByRole("region", { name: "OrcaSlicer slice" }).getByText("Send to Bambu Connect…").click();
  await press("Open in Bambu Connect");
  await sees("Opened in Bambu Connect");
  // Reading throws as long as the file is missing, and waitFor then tries again, just as for a
  // text that does not match.
  await vi.waitFor(() => {
    expect(readFileSync(join(folder, "opened"), "utf8")).toMatch(/^bambu-connect:.*\.gcode\.3mf&name=/u);
  }, PATIENT);

  // SIGKILL leaves the program no chance to tidy up.
  app.process.kill("SIGKILL");
  await app.ended;
  expect(isRunning(Number(pid))).toBe(true);
});
