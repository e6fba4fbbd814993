import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { licenceToSpdx } from "./licence.ts";

export const PROVENANCE_TEXT_FIELDS = ["title", "author", "sourceUrl", "license", "spdx"] as const;
/** What a parts catalogue says of a part; people can't edit it. */
export const PROVENANCE_CATALOG_FIELDS = ["catalog", "partId", "sha256"] as const;
/** Texts from outside are cut to so many characters. */
export const PROVENANCE_TEXT_MAX = 2000;

type TextField = (typeof PROVENANCE_TEXT_FIELDS)[number];
type CatalogField = (typeof PROVENANCE_CATALOG_FIELDS)[number];

/** Where an imported body, mesh or part came from. */
export interface Provenance {
  /** "file": read from the file or its catalogue; "user": entered by a person or an agent. */
  readonly origin: "file" | "user";
  readonly title?: string;
  readonly author?: string;
  readonly sourceUrl?: string;
  readonly license?: string;
  readonly spdx?: string;
  readonly catalog?: string;
  readonly partId?: string;
  readonly sha256?: string;
}

/** What is wrong with a stored provenance, for a message below its path. */
export function validateProvenance(value: unknown): string | undefined {
  if (!isRecord(value)) return "expected an object";
  if (value.origin !== "file" && value.origin !== "user") return 'origin: expected "file" or "user"';
  for (const field of [...PROVENANCE_TEXT_FIELDS, ...PROVENANCE_CATALOG_FIELDS]) {
    if (value[field] !== undefined && !isString(value[field])) return `${field}: expected a string`;
  }
  const { sourceUrl } = value;
  if (isString(sourceUrl) && sourceUrl !== "" && !isHttpUrl(sourceUrl)) {
    return "sourceUrl: expected an http or https address";
  }
  return undefined;
}

export const isHttpUrl = (text: string): boolean => /^https?:\/\/\S+$/i.test(text.trim());

/** Makes a record of texts from outside; none when nothing worth keeping is left of them. */
export function buildProvenance(
  fields: { readonly [Field in TextField]?: unknown },
  origin: Provenance["origin"],
): Provenance | undefined {
  const texts: { [Field in TextField]?: string } = {};
  for (const field of PROVENANCE_TEXT_FIELDS) {
    const value = fields[field];
    const text = isString(value) ? value.trim().slice(0, PROVENANCE_TEXT_MAX) : "";
    if (text !== "" && (field !== "sourceUrl" || isHttpUrl(text))) texts[field] = text;
  }
  if (Object.keys(texts).length === 0) return undefined;
  const spdx = texts.spdx ?? licenceToSpdx(texts.license ?? "");
  return { origin, ...texts, ...(spdx === undefined ? {} : { spdx }) };
}

/** Keeps what the catalogue said when the rest of a record is replaced. */
export function mergeCatalogProvenance(
  provenance: Provenance | undefined,
  former: Provenance | undefined,
): Provenance | undefined {
  if (!provenance || !former) return provenance;
  const merged: Provenance & { [Field in CatalogField]?: string } = { ...provenance };
  for (const field of PROVENANCE_CATALOG_FIELDS) {
    const text = former[field];
    if (text !== undefined) merged[field] ??= text;
  }
  return merged;
}

/** Whether the licence asks for the author to be named. */
export function needsAttribution({ license = "", spdx = licenceToSpdx(license) }: Provenance): boolean {
  return spdx?.startsWith("CC-BY") === true || /\b(?:by|attribution)\b/i.test(license);
}

export const isProvenance = (value: unknown): value is Provenance => validateProvenance(value) === undefined;
