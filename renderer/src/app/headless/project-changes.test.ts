import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

import { headlessHost } from "./headless-host.ts";

it("does not write over what somebody else has saved of an open project", async () => {
  const folder = mkdtempSync(join(tmpdir(), "korvath-changes-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, "lamp.orvk");
  const host = headlessHost(new Set());
  const save = (text: string) => host.writeFile?.(path, Buffer.from(text));
  await save("first");
  await save("second");

  writeFileSync(path, "the user's");
  await expect(save("third")).rejects.toMatchObject({ code: "conflict" });
  expect(readFileSync(path, "utf8")).toBe("the user's");

  await host.readFile?.(path);
  await save("third");
  expect(readFileSync(path, "utf8")).toBe("third");
});
