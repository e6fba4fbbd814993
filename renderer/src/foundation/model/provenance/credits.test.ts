/*
 * Checks the credit lines for display and the shortened credit for an STL header against small
 * hand-made records.
 */
import { expect, it } from "vitest";

import { creditLines, remixCreditHeader, type CreditEntry } from "./credits.ts";
import type { Provenance } from "./provenance.ts";

const sourceUrl = "https://example.org/gear";
const entry = (fields: Partial<Provenance>): CreditEntry => ({
  name: "Body 1",
  provenance: { origin: "file", ...fields },
});
const gear = entry({ title: "Gear", author: "Ann", spdx: "CC-BY-4.0", license: "CC BY 4.0" });

// An empty title counts as none, and an address that stands alone as the line is not appended to
// itself.
it.each<[fields: Partial<Provenance>, line: string]>([
  [{ ...gear.provenance, sourceUrl }, `“Gear” by Ann (CC-BY-4.0) — ${sourceUrl}`],
  [{ title: "", author: "Ann", license: "Free" }, "by Ann (Free)"],
  [{ sourceUrl }, sourceUrl],
  [{}, "Source recorded"],
])("credits %j", (fields, line) => {
  expect(creditLines([entry(fields)])).toEqual([line]);
});

it("fits the credits into the header of an STL file", () => {
  expect(remixCreditHeader([])).toBeUndefined();
  expect(remixCreditHeader([gear, entry({})])).toBe('VovaroVAD Korvath; remix of "Gear" by Ann CC-BY-4.0 +1 more');
  // A run of characters outside printable ASCII becomes one question mark: "ë" gives one, and so
  // do "Łą" together.
  expect(remixCreditHeader([entry({ author: "Zoë Łącka" })])).toBe("VovaroVAD Korvath; remix of a model by Zo? ?cka");
  expect(remixCreditHeader([entry({ title: "x".repeat(100) })])).toHaveLength(80);
});
