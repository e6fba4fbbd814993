/*
 * Follows one launch file holder through several starts, first with a page that doesn't listen and
 * then with one that does. The stubbed notice returns `pageListens`, which decides whether a path
 * stays waiting.
 */
import { expect, it } from "vitest";

import { createLaunchFile } from "./launch-file.ts";

const read = async (path: string) => (path.includes("missing") ? null : { path, text: "" });

it("keeps the file of a later start for a page that is still loading", async () => {
  let pageListens = false;
  const told: string[] = [];
  const launchFile = createLaunchFile({ args: ["first.orvk"], folder: "/a" }, read, async (_kind, ...[path]) => {
    if (pageListens) told.push(String(path));
    return pageListens;
  });
  const take = launchFile.handlers["project.takeLaunchFile"];

  // Neither a start without a project nor one whose file can't be read may displace the first
  // path.
  await launchFile.open({ args: [], folder: "/b" });
  await launchFile.open({ args: ["missing.orvk"], folder: "/b" });
  expect(await take()).toMatchObject({ path: "/a/first.orvk" });
  await launchFile.open({ args: ["second.orvk"], folder: "/b" });
  expect(await take()).toMatchObject({ path: "/b/second.orvk" });
  expect(await take()).toBeNull();

  pageListens = true;
  await launchFile.open({ args: ["third.orvk"], folder: "/b" });
  expect(told).toEqual(["/b/third.orvk"]);
  // The page has heard of the third file, so nothing is left to take.
  expect(await take()).toBeNull();
});
