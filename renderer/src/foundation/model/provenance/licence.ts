const KNOWN_LICENCES: ReadonlyMap<string, string> = new Map([
  ["cc0", "CC0-1.0"],
  ["cc0 1.0", "CC0-1.0"],
  ["cc0-1.0", "CC0-1.0"],
  ["cc zero", "CC0-1.0"],
  ["cc-zero", "CC0-1.0"],
  ["public domain dedication (cc0)", "CC0-1.0"],
  ["mit", "MIT"],
  ["apache-2.0", "Apache-2.0"],
  ["apache 2.0", "Apache-2.0"],
  ["gpl-2.0", "GPL-2.0-only"],
  ["gpl-3.0", "GPL-3.0-only"],
  ["gpl-3.0-or-later", "GPL-3.0-or-later"],
  ["lgpl-3.0", "LGPL-3.0-only"],
  ["bsd-3-clause", "BSD-3-Clause"],
  ["bsd-2-clause", "BSD-2-Clause"],
  ["cern-ohl-s-2.0", "CERN-OHL-S-2.0"],
  ["cern-ohl-p-2.0", "CERN-OHL-P-2.0"],
  ["cern-ohl-w-2.0", "CERN-OHL-W-2.0"],
]);

/** The elements of Creative Commons licences in the order of their ids, with all their spellings. */
const ELEMENTS = [
  ["BY", /\b(?:by|attribution)\b/],
  ["NC", /\b(?:nc|non-?commercial)\b/],
  ["SA", /\b(?:sa|share-?alike)\b/],
  ["ND", /\b(?:nd|no-?deriv(?:ative)?s)\b/],
] as const;

const CREATIVE_COMMONS = new RegExp(
  String.raw`^(?:cc|creative commons)` +
    String.raw`(?<elements>[\s-]+(?:by|attribution)` +
    String.raw`(?:[\s-]+(?:nc|non-?commercial|sa|share-?alike|nd|no-?deriv(?:ative)?s))*)` +
    String.raw`[\s-]+(?<version>\d\.\d)(?:[\s-]+(?:international|intl|int'l|unported))?$`,
);

/** The SPDX identifier of a licence as people write it; none when there is no certain one. */
export function licenceToSpdx(text: string): string | undefined {
  const licence = text.trim().toLowerCase();
  const { elements, version } = CREATIVE_COMMONS.exec(licence)?.groups ?? {};
  if (elements === undefined || version === undefined) return KNOWN_LICENCES.get(licence);
  const present = ELEMENTS.filter(([, spelling]) => spelling.test(elements)).map(([element]) => element);
  // Sharing adaptations alike and allowing none exclude each other.
  if (present.includes("SA") && present.includes("ND")) return undefined;
  return `CC-${present.join("-")}-${version}`;
}
