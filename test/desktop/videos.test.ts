/*
 * Exports videos and step images from a modelled enclosure through the dialogs and has the files
 * judged from outside. The project adds a hinge, an exploded view with two steps and a motion
 * study to the enclosure's parts, which feed the three exports. The dialog keeps its settings from
 * one export to the next, so the order of the exports matters. At the end two long exports are
 * broken off and must leave no file.
 */
import { existsSync, readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { readZipDirectory } from "#foundation/basics/bytes/zip/read-zip.ts";

import { judgedVideo } from "../support/judges/judge-video.ts";
import { lacksJudge } from "../support/judges/judges.mjs";
import { enclosure, enclosureParts } from "../support/kernel/enclosure.ts";
import { Modeller } from "../support/program/modeller.ts";
import { agentIn } from "../support/program/window-agent.ts";
import { jointOf, part } from "../support/values/assemblies.ts";

/**
 * The id "screws" stands for four components, while any other id is itself the one component that
 * moves.
 */
const step = (id: string, name: string, distance: number) => ({
  id,
  name,
  components: (id === "screws" ? ["screw1", "screw2", "screw3", "screw4"] : [id]).map(part),
  direction: [0, 0, 1],
  distance,
});
/**
 * The slash in "Lid/Top" is there for the step images, whose file names cannot hold it.
 */
const project = {
  ...enclosureParts,
  assembly: {
    ...enclosureParts.assembly,
    joints: [jointOf("hinge", "box", "lid", { axis: { kind: "world", axis: "X" } })],
  },
  explodeViews: [{ id: "apart", name: "Apart", steps: [step("screws", "Screws", 90), step("lid", "Lid/Top", 50)] }],
  motionStudies: [
    {
      id: "open",
      name: "Open",
      duration: 2,
      tracks: [
        {
          dof: "hinge",
          keys: [
            { t: 0, value: 0 },
            { t: 2, value: 90 },
          ],
        },
      ],
    },
  ],
};

it.skipIf(lacksJudge("ffmpeg"))(
  "exports videos and step images, and stops when told to",
  { timeout: 600_000 },
  async () => {
    const user = await Modeller.inProjectOf(enclosure(), {}, project);
    const { page } = user;
    const dialog = page.getByRole("dialog");
    const choose = async (...options: readonly string[]) => {
      for (const option of options) await dialog.getByRole("radio", { name: option }).click();
    };
    const exportAs = async (fileName: string) => {
      const file = user.exportTo(fileName);
      await user.button("Export").click();
      // The dialog goes away once the export is done, so the file can be read after this.
      await dialog.waitFor({ state: "detached", timeout: 240_000 });
      return file;
    };

    await user.run("Export Video…");
    await choose("720p", "24 fps");
    const length = dialog.getByLabel("Video length in seconds");
    await length.fill("0");
    await length.press("Tab");
    // Leaving the field raises 0 to the shortest length of 1 second. At 24 fps that makes the 24
    // frames expected below.
    expect(await length.inputValue()).toBe("1");
    const size = { width: 1280, height: 720, fps: "24/1", frames: 24 };
    expect(judgedVideo(await exportAs("100% done.mp4"))).toEqual({ codec: "h264", ...size });
    await page.getByText("MP4 video exported.").waitFor();

    await user.run("Export Video…");
    await user.choose("Video source", "Motion study: Open");
    await choose("WebM (VP9)");
    // Only source and format were chosen anew. Size, rate and the length of 1 second stay from the
    // first export, so there are 24 frames again although the study lasts 2 seconds.
    expect(judgedVideo(await exportAs("open.webm"))).toEqual({ codec: "vp9", ...size });

    await user.run("Export Step Images…");
    await choose("1280 × 720", "Dark");
    const images = readZipDirectory(readFileSync(await exportAs("steps.zip")));
    // One image shows the assembled state and one follows for each step, numbered so that they
    // sort in order.
    expect([...images.keys()]).toEqual(["00 Assembled.png", "01 Screws.png", "02 Lid_Top.png"]);

    const ask = await agentIn(page, "Part");
    // An export can end by the user's hand or because an agent opens another project under it.
    const endings = [() => user.button("Cancel").click(), () => ask("project.new")];
    for (const [index, end] of endings.entries()) {
      await user.run("Export Video…");
      // 600 seconds at 24 fps are 14,400 frames, enough to be still at work when the end comes.
      await length.fill("600");
      await length.press("Tab");
      const file = user.exportTo(`never${index}.mp4`);
      await user.button("Export").click();
      // Without this wait the ending could come before the export has begun, and the missing file
      // would prove nothing.
      await page.getByRole("progressbar", { name: "Exporting video" }).waitFor();
      await end();
      await dialog.waitFor({ state: "detached" });
      await user.rest();
      expect(existsSync(file)).toBe(false);
    }
  },
);
