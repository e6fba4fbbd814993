// oxlint-disable no-await-in-loop -- one dialog after the other
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, inject, it } from "vitest";

import { readDwgDrawing } from "#foundation/formats/dwg/read-dwg.ts";

import { byMouse } from "../support/program/hands.ts";
import { createAppHome } from "../support/program/start-app.ts";

/** The command, what is chosen in its dialog, the file, and something that only such a file holds. */
const EXPORTS: readonly (readonly [string, Readonly<Record<string, string>>, string, RegExp])[] = [
  ["Export Model", { "Mesh resolution": "Fine" }, "a.stl", /^Bracket/u],
  ["Export Model", { "Model format": "3MF", "Model unit": "Inches" }, "a.3mf", /<model unit="inch"/u],
  ["Export Model", { "Model format": "OBJ" }, "a.obj", /Units: inches\no Bracket\nv /u],
  ["Export Model", { "Model format": "GLB" }, "a.glb", /^glTF/u],
  ["Export Model", { "Model format": "USDZ" }, "a.usdz", /def Mesh "Bracket"/u],
  ["Export STEP", { "STEP application protocol": "AP214" }, "a.step", /AUTOMOTIVE_DESIGN/u],
  ["Export IGES", { "IGES length unit": "Inches" }, "a.igs", /4HINCH/u],
  ["Export Drawing", { "DXF version": "R12" }, "a.dxf", /AC1009/u],
  ["Export Drawing", { "Drawing format": "SVG" }, "a.svg", /<title>Sketch 1</u],
  ["Export Drawing", { "Drawing format": "PDF" }, "a.pdf", /Title \(Sketch 1\)/u],
  ["Export Drawing", { "Drawing format": "DWG", "DWG version": "AutoCAD 2010" }, "a.dwg", /^AC1024/u],
];

it(
  "exports every format through its dialog, and loads the DWG library only for that",
  { timeout: 600_000 },
  async () => {
    const home = createAppHome();
    const { page } = await home.start();
    const hands = byMouse(page);
    const button = (name: string) => page.getByRole("button", { name, exact: true });
    await page.waitForSelector("[data-kernel-status=ready]");
    await hands.press(button("Bracket"));
    // The home screen has to be gone before the buttons of the project are pressed.
    await page.locator("[data-home-screen]").waitFor({ state: "detached" });
    await hands.press(button("Toggle history panel"));
    // Selects the sketch that the drawing exports write; its name is looked for in the SVG and the
    // PDF.
    await hands.press(button("Sketch 1"));

    const assets = join(inject("appFolder"), "renderer", "assets");
    // Finds the library by a string within the built scripts, whatever their file names are.
    // Reading as latin1 gives one character for each byte, so no content can fail to decode.
    const copiesOfLibrary = readdirSync(assets).filter(
      (name) => name.endsWith(".js") && readFileSync(join(assets, name), "latin1").includes("AcFssFcAJMB"),
    );
    let loads = 0;
    // Counts requests by the end of their address, as the scripts keep their file names there.
    page.on("request", (request) => {
      if (copiesOfLibrary.some((name) => request.url().endsWith(name))) loads++;
    });
    for (const [command, choices, name, sign] of EXPORTS) {
      await page.getByRole("menuitem", { name: "File", exact: true }).click();
      await page.getByRole("menuitem", { name: `${command}…` }).click();
      const dialog = page.getByRole("dialog", { name: command });
      // What isn't chosen stays as the dialog has it. The OBJ export relies on that: it expects
      // inches, which were picked for the 3MF file before it.
      for (const [label, option] of Object.entries(choices)) {
        await hands.select(dialog.getByRole("combobox", { name: label }), option);
      }
      // Checked in every round, also after DWG has been picked in the last one, so it is pressing
      // Export that may load the library and not the choice.
      expect(loads).toBe(0);
      const file = join(home.folder, name);
      // The answer must be ready before Export is pressed, since that brings up the dialog for the
      // file.
      home.answerDialog(file);
      await hands.press(button("Export"));
      await dialog.waitFor({ state: "detached" });
      // A missing file gives false, which fails the match instead of throwing on the read. As
      // latin1, binary files can be searched by pattern too, such as the "glTF" at the start of a
      // GLB.
      expect(existsSync(file) && readFileSync(file, "latin1")).toMatch(sign);
    }
    // Had it been there from the start, the page would not have asked again.
    expect(loads).toBe(1);
    // The DWG's sign proves only its version, so the file is also read back: the sketch must
    // arrive as four lines and nothing else.
    const { entities } = await readDwgDrawing(readFileSync(join(home.folder, "a.dwg")));
    expect(entities.map(({ kind }) => kind)).toEqual(["line", "line", "line", "line"]);
  },
);
