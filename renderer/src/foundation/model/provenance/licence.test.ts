import { expect, it } from "vitest";

import { licenceToSpdx } from "./licence.ts";
import { needsAttribution } from "./provenance.ts";

// The elements after BY may come in any order and repeat, but BY has to lead and a version has to
// follow. "constructor" would find an inherited property if the names were kept in a plain object.
it.each([
  ["CC BY-NC-SA 4.0", "CC-BY-NC-SA-4.0"],
  ["Creative Commons Attribution-ShareAlike 4.0 International", "CC-BY-SA-4.0"],
  ["Creative Commons - Attribution - Non-Commercial - No-Derivs - 3.0 Unported", "CC-BY-NC-ND-3.0"],
  ["cc by nd nc nc 3.0", "CC-BY-NC-ND-3.0"],
  ["CC BY-SA-ND 4.0", undefined],
  ["CC BY", undefined],
  ["CC NC 4.0", undefined],
  [" CC0 1.0 ", "CC0-1.0"],
  ["Public Domain Dedication (CC0)", "CC0-1.0"],
  ["mit", "MIT"],
  ["GPL-3.0", "GPL-3.0-only"],
  ["GPL-3.0+", undefined],
  ["constructor", undefined],
  ["", undefined],
])("reads %j as %s", (text, spdx) => {
  expect(licenceToSpdx(text)).toBe(spdx);
});

// "nearby" has "by" inside a word, which doesn't count.
it.each([
  [{ spdx: "CC-BY-4.0" }, true],
  [{ license: "cc by-sa 4.0" }, true],
  [{ license: "Free with attribution" }, true],
  [{ license: "Use nearby only", spdx: "MIT" }, false],
  [{ spdx: "CC0-1.0" }, false],
  [{}, false],
])("tells for %j whether to name the author", (fields, needed) => {
  expect(needsAttribution({ origin: "file", ...fields })).toBe(needed);
});
