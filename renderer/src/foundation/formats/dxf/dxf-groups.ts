/*
 * Spells parts of a DXF file as text that callers join in order. DxfDialect leaves out what the
 * older dialect lacks and counts the handles, so one instance has to serve a whole file to keep
 * them unique.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { shortDecimal } from "#foundation/basics/text/display-units.ts";

/** Group codes with their values, as a file spells them. */
export type Groups = string;

/**
 * The code is padded to three places, so 5 is written with two spaces before it.
 */
export const group = (code: number, value: string | number): Groups => `${String(code).padStart(3)}\r\n${value}\r\n`;

export function real(code: number, value: number): Groups {
  const text = Number.isFinite(value) ? shortDecimal(value, 9) : "0";
  // Whole numbers get a decimal point: 12 becomes 12.0.
  return group(code, /[.e]/u.test(text) ? text : `${text}.0`);
}

export const flatPoint = (code: number, [x, y]: Vec2): Groups => real(code, x) + real(code + 10, y);

export const point = (code: number, at: Vec2): Groups => flatPoint(code, at) + real(code + 20, 0);

export const section = (name: string, content: readonly Groups[]): Groups =>
  group(0, "SECTION") + group(2, name) + content.join("") + group(0, "ENDSEC");

/** What sets the two dialects apart: only the newer has handles, owners and subclasses. */
export class DxfDialect {
  readonly isModern: boolean;
  #lastHandle = 0x20;

  constructor(isModern: boolean) {
    this.isModern = isModern;
  }

  /**
   * Counts up first, so the first handle is 21 in hexadecimal.
   */
  nextHandle(): string {
    return (++this.#lastHandle).toString(16).toUpperCase();
  }

  modern(...groups: readonly Groups[]): Groups {
    return this.isModern ? groups.join("") : "";
  }

  /** How every record begins. */
  head(type: string, handle: string, owner: string, ...subclasses: readonly string[]): Groups {
    // A DIMSTYLE carries its handle under 105 instead of 5.
    const identity = group(type === "DIMSTYLE" ? 105 : 5, handle) + group(330, owner);
    return group(0, type) + this.modern(identity, ...subclasses.map((subclass) => group(100, subclass)));
  }
}
