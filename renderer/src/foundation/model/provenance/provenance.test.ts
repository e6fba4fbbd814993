/*
 * Checks provenance records at three points: validation of stored ones, building from outside
 * texts, and carrying catalogue fields over to a replacement.
 */
import { expect, it } from "vitest";

import { buildProvenance, mergeCatalogProvenance, validateProvenance } from "./provenance.ts";

// The order of checks decides which problem is named: the origin first, then the types of the text
// fields, then those of the catalogue fields, and the form of the address last. So a numeric
// partId is reported before an ftp address.
it.each<[value: unknown, problem: string | undefined]>([
  [[], "expected an object"],
  [{ origin: "web", title: 1 }, 'origin: expected "file" or "user"'],
  [{ origin: "file", partId: 7, author: null }, "author: expected a string"],
  [{ origin: "file", partId: 7, sourceUrl: "ftp://x" }, "partId: expected a string"],
  [{ origin: "file", sourceUrl: "https://a b" }, "sourceUrl: expected an http or https address"],
  [{ origin: "user", sourceUrl: "", title: "" }, undefined],
  [{ origin: "user", sourceUrl: " HTTPS://example.org/x " }, undefined],
])("finds the first problem of %j", (value, problem) => {
  expect(validateProvenance(value)).toBe(problem);
});

it("keeps of outside texts what is worth keeping", () => {
  const fields = { title: "  Gear ", author: 5, sourceUrl: "example.org", license: "CC BY 4.0", spdx: " " };
  expect(buildProvenance(fields, "file")).toEqual({
    origin: "file",
    title: "Gear",
    license: "CC BY 4.0",
    spdx: "CC-BY-4.0",
  });
  expect(buildProvenance({ license: "x".repeat(2500) }, "user")?.license).toHaveLength(2000);
  expect(buildProvenance({ title: " ", sourceUrl: "ftp://example.org" }, "file")).toBeUndefined();
});

it("takes only missing catalogue fields over from the former record", () => {
  const former = { origin: "file", title: "Old", catalog: "parts", partId: "p1" } as const;
  // The catalogue name fills a gap, while partId "p2" stays and the old title is not taken over.
  expect(mergeCatalogProvenance({ origin: "user", title: "New", partId: "p2" }, former)).toEqual({
    origin: "user",
    title: "New",
    catalog: "parts",
    partId: "p2",
  });
  expect(mergeCatalogProvenance(undefined, former)).toBeUndefined();
});
