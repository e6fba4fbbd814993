/*
 * Turns an untyped catalogue record into a CataloguePart that the rest of the module can use
 * without further checks. Small readers each take an unknown value and cut it, drop it or answer
 * null, so one bad field doesn't cost the whole record. Just a missing or unusable id or name does
 * that.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isBoolean, isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import {
  CATALOGUE_API,
  CATALOGUE_FILES,
  CATALOGUE_IMAGES,
  CATALOGUE_PAGES,
} from "#interface/host/catalogue-addresses.ts";

import { allowedAddress } from "./allowed-address.ts";

export const UNKNOWN_LICENCE_NOTE = "licence unknown — for personal use, check before sharing";

type Attribute = string | number | boolean;

/** A record of the catalogue with all cut or dropped that is too long, malformed or leads elsewhere. */
export interface CataloguePart {
  readonly id: string;
  readonly name: string;
  readonly description: string | null;
  readonly category: string | null;
  readonly family: string | null;
  readonly tags: readonly string[];
  readonly aliases: readonly string[];
  readonly standard: { readonly body?: string; readonly number?: string; readonly designation?: string } | null;
  readonly attributes: Readonly<Record<string, Attribute>>;
  readonly stepUrl: string | null;
  readonly pngUrl: string | null;
  readonly pageUrl: string | null;
  readonly apiUrl: string | null;
  /**
   * What the record claims, not a measured size.
   */
  readonly byteSize: number | null;
  readonly sha256: string | null;
  /**
   * Never empty: without a stated licence it holds the note, and licenceKnown is false.
   */
  readonly licence: string;
  readonly licenceKnown: boolean;
}

/** "." and ".." would change the path of a request. */
export const isPartId = (id: string): boolean => /^(?!\.\.?$)[\w.-]{1,200}$/u.test(id);

/**
 * Trimmed before it is cut, so leading blanks don't use up the length. Blank text ends as null,
 * like a value that is no string.
 */
const text = (value: unknown, longest: number): string | null =>
  (isString(value) && value.trim().slice(0, longest)) || null;

/**
 * Unusable items go before the list is cut to 40, so they take no places: of 50 items with 15
 * blank ones, 35 remain.
 */
const texts = (value: unknown): readonly string[] =>
  Array.isArray(value) ? value.flatMap((item) => text(item, 120) ?? []).slice(0, 40) : [];

/** One that is too long is not cut: it would be another address. */
const address = (value: unknown, origins: readonly string[]): string | null =>
  isString(value) && value.length <= 2048 ? allowedAddress(value.trim(), origins) : null;

function standardOf(value: unknown): CataloguePart["standard"] {
  if (!isRecord(value)) return null;
  const fields = {
    body: text(value.body, 40),
    number: text(value.number, 40),
    designation: text(value.designation, 120),
  };
  // Fields without text are left out, not set to null. A body of "ISO" with the number 15 keeps
  // just the body, as 15 is no string; if nothing is left, the standard is null.
  const present = Object.entries(fields).filter(([, field]) => field !== null);
  return present.length > 0 ? Object.fromEntries(present) : null;
}

/**
 * Here the first 60 entries are taken before their values are tested, so dropped ones do count.
 * Object.fromEntries defines own properties, so a key such as "__proto__" stays plain data.
 */
const attributesOf = (value: unknown): CataloguePart["attributes"] =>
  Object.fromEntries(
    Object.entries(fieldsOf(value))
      .slice(0, 60)
      .flatMap(([name, item]): [string, Attribute][] => {
        // Text is cut but not trimmed, and nested objects, lists and null are dropped.
        if (isString(item)) return [[name.slice(0, 200), item.slice(0, 200)]];
        return isFiniteNumber(item) || isBoolean(item) ? [[name.slice(0, 200), item]] : [];
      }),
  );

/** Null without a usable id and name. */
export function parseCataloguePart(json: unknown): CataloguePart | null {
  if (!isRecord(json)) return null;
  const [id, name] = [text(json.id, 200), text(json.name, 300)];
  if (id === null || name === null || !isPartId(id)) return null;
  const licence = text(json.license, 200) ?? text(json.licence, 200) ?? text(json.spdx, 80);
  // In lower case, because downloadPartStep compares digests as plain strings. One that isn't 64
  // hex digits becomes null, and the download then counts as not verified.
  const digest = text(json.sha256, 64)?.toLowerCase() ?? "";
  return {
    id,
    name,
    description: text(json.description, 1000),
    category: text(json.category, 80),
    family: text(json.family, 120),
    tags: texts(json.tags),
    aliases: texts(json.aliases),
    standard: standardOf(json.standard),
    attributes: attributesOf(json.attributes),
    stepUrl: address(json.stepUrl, CATALOGUE_FILES),
    pngUrl: address(json.pngUrl, [CATALOGUE_IMAGES]),
    pageUrl: address(json.pageUrl, [CATALOGUE_PAGES]),
    apiUrl: address(json.apiUrl, [CATALOGUE_API]),
    byteSize: isFiniteNumber(json.byteSize) && json.byteSize >= 0 ? json.byteSize : null,
    sha256: /^[0-9a-f]{64}$/u.test(digest) ? digest : null,
    licence: licence ?? UNKNOWN_LICENCE_NOTE,
    licenceKnown: licence !== null,
  };
}

/**
 * Missing parts leave no stray separator: the category "bearing" without a family and with the
 * designation "ISO 15" gives "bearing · ISO 15".
 */
export const cataloguePartSummary = ({ category, family, standard }: CataloguePart): string =>
  [category, family, standard?.designation].filter(Boolean).join(" · ");
