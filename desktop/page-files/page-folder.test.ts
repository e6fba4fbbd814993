/*
 * Asks `pageFolder` for addresses in a real temporary folder and checks the answers. Each served
 * file contains its own name, which shows that the right one was read. The folder is made once and
 * shared, as the tests only read it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";

import { DOCUMENT_POLICY, WORKER_POLICY } from "./content-policy.ts";
import { pageFolder } from "./page-folder.ts";

let root = "";
beforeAll(() => {
  root = mkdtempSync(join(tmpdir(), "korvath-page-"));
  mkdirSync(join(root, "page", "assets"), { recursive: true });
  // Its path begins with that of the folder `page`, so a comparison without the separator at the
  // end would let it through.
  writeFileSync(join(root, "page-secret.txt"), "secret");
  for (const name of [
    "index.html",
    "Teil 1.SVG",
    "notes.xyz",
    "assets/kernel.worker-B1c2.js",
    "assets/index-B1c2.js",
  ]) {
    writeFileSync(join(root, "page", name), name);
  }
});
afterAll(() => rmSync(root, { recursive: true }));

it.each([
  ["/", "index.html", "text/html; charset=utf-8", DOCUMENT_POLICY],
  ["/index.html?again#here", "index.html", "text/html; charset=utf-8", DOCUMENT_POLICY],
  ["/Teil%201.SVG", "Teil 1.SVG", "image/svg+xml", DOCUMENT_POLICY],
  ["/notes.xyz", "notes.xyz", "application/octet-stream", DOCUMENT_POLICY],
  ["/assets/index-B1c2.js", "assets/index-B1c2.js", "text/javascript; charset=utf-8", DOCUMENT_POLICY],
  ["/assets/kernel.worker-B1c2.js", "assets/kernel.worker-B1c2.js", "text/javascript; charset=utf-8", WORKER_POLICY],
])("serves %s", async (address, content, type, policy) => {
  const { status, headers, body } = await pageFolder(join(root, "page"))(address);
  expect([status, Buffer.from(body).toString()]).toEqual([200, content]);
  expect(headers).toMatchObject({ "Content-Type": type, "Content-Security-Policy": policy });
});

// Encoded dots and slashes are decoded before the path is compared, hence 403. A folder can't be
// read as a file, and the last address is broken encoding; both end as 404.
it.each([
  ["/../page-secret.txt", 403],
  ["/assets/%2e%2e/%2E%2E%2Fpage-secret.txt", 403],
  ["/..", 403],
  ["/missing.js", 404],
  ["/assets", 404],
  ["/%E0%A4%A", 404],
])("refuses %s", async (address, expected) => {
  const { status, body } = await pageFolder(join(root, "page"))(address);
  expect([status, Buffer.from(body).toString()]).toEqual([expected, expected === 403 ? "Forbidden" : "Not found"]);
});
