/*
 * Checks on real files when the headless host may replace a project and when it must refuse. Each
 * test gets its own folder and a new host, and plays the other program by writing past that host
 * or through a second one. What counts is what the host last read or wrote, or, for a file it
 * never had, whether that is newer than the host.
 */
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

import { headlessHost } from "./headless-host.ts";

function projectFile() {
  const folder = mkdtempSync(join(tmpdir(), "korvath-changes-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, "lamp.orvk");
  const host = headlessHost(new Set());
  return { path, host, save: (text: string) => host.writeFile?.(path, Buffer.from(text)) };
}

it("does not write over what somebody else has saved of an open project", async () => {
  const { path, host, save } = projectFile();
  await save("first");
  await save("second");

  writeFileSync(path, "the user's");
  await expect(save("third")).rejects.toMatchObject({ code: "conflict" });
  expect(readFileSync(path, "utf8")).toBe("the user's");

  // Reading makes the user's version the known one, so the same save now succeeds.
  await host.readFile?.(path);
  await save("third");
  expect(readFileSync(path, "utf8")).toBe("third");
});

it("knows a file by its place, and not by its path", async () => {
  const { path, host, save } = projectFile();
  const folder = dirname(path);
  mkdirSync(join(folder, "shelf", "drafts"), { recursive: true });
  symlinkSync(join(folder, "shelf", "drafts"), join(folder, "drafts"));
  // On the shelf, whatever it reads like.
  const other = `${folder}/drafts/../lamp.orvk`;
  // The other path was put together as text because join would drop "drafts/..". The system
  // follows the link first, so ".." leads to the shelf.
  writeFileSync(path, "the user's");
  await host.writeFile?.(other, Buffer.from("first"));
  expect([path, join(folder, "shelf", "lamp.orvk")].map((file) => readFileSync(file, "utf8"))).toEqual([
    "the user's",
    "first",
  ]);

  symlinkSync(folder, join(folder, "same"));
  // The user's file was written past the host, so it has to be read before it may be replaced. The
  // write through the link then counts for the direct path too.
  await host.readFile?.(path);
  await host.writeFile?.(join(folder, "same", "lamp.orvk"), Buffer.from("second"));
  await save("third");
  expect(readFileSync(path, "utf8")).toBe("third");
});

it("does not write over a new project that another program has saved since this one began", async () => {
  const { path, save } = projectFile();
  const other = headlessHost(new Set());
  await other.writeFile?.(path, Buffer.from("the other's"));
  // A second ahead, since a file written at once might bear the same time as the host's beginning.
  const later = new Date(Date.now() + 1000);
  utimesSync(path, later, later);
  await expect(save("first")).rejects.toMatchObject({ code: "conflict" });
  expect(readFileSync(path, "utf8")).toBe("the other's");
});

it("keeps what an older project held that it never opened, and leaves a protected one alone", async () => {
  const { path, save } = projectFile();
  writeFileSync(path, "the user's");
  // Dated 1970, the file is older than the host and may be replaced, but its content goes to a
  // backup.
  utimesSync(path, new Date(0), new Date(0));
  await save("first");
  expect(readFileSync(`${path}.bak1`, "utf8")).toBe("the user's");

  // Readable but writable by nobody. The host knows the content, so the refusal comes from the
  // protection and not from a conflict.
  chmodSync(path, 0o444);
  await expect(save("second")).rejects.toThrow("write-protected");
  expect(readFileSync(path, "utf8")).toBe("first");
});
