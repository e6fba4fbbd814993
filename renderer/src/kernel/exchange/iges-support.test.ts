/*
 * Compares the message with the installed package's own name and version, so updating the package
 * fails here until the text follows.
 */
import { createRequire } from "node:module";
import { expect, it } from "vitest";

import { igesUnavailableMessage } from "./iges-support.ts";

it("names the kernel that is installed", () => {
  const { name, version } = createRequire(import.meta.url)("replicad-opencascadejs/package.json");
  expect(igesUnavailableMessage).toContain(`(${name} ${version})`);
});
