/*
 * Holds the label, shortcut and glyph of each constraint kind and looks them up by kind. Two
 * lists, one for the palette and one for patterns, are merged into a single map that
 * `constraintStyle` reads. `as const satisfies` keeps their literal values in the types and still
 * rejects an entry whose kind is not a `ConstraintKind`.
 */
import type { ConstraintKind } from "#foundation/model/sketch/sketch.ts";

/** How a kind of constraint is named, reached and drawn. */
export interface ConstraintStyle {
  /**
   * A plain string, wider than `ConstraintKind`, so that the fallback style can carry a kind that
   * neither list knows.
   */
  readonly kind: string;
  readonly label: string;
  /** Empty when none. */
  readonly shortcut: string;
  readonly glyph: string;
}

/** The constraints that people set, in the order of the palette. */
export const constraintPalette = [
  { kind: "coincident", label: "Coincident", shortcut: "Shift+C", glyph: "●" },
  { kind: "horizontal", label: "Horizontal", shortcut: "Shift+H", glyph: "H" },
  { kind: "vertical", label: "Vertical", shortcut: "Shift+V", glyph: "V" },
  { kind: "parallel", label: "Parallel", shortcut: "Shift+P", glyph: "∥" },
  { kind: "perpendicular", label: "Perpendicular", shortcut: "Shift+L", glyph: "⊥" },
  { kind: "tangent", label: "Tangent", shortcut: "Shift+T", glyph: "T" },
  { kind: "equal", label: "Equal", shortcut: "Shift+E", glyph: "=" },
  { kind: "fixed", label: "Lock", shortcut: "Shift+F", glyph: "⊠" },
  { kind: "midpoint", label: "Midpoint", shortcut: "Shift+M", glyph: "M" },
  { kind: "symmetric", label: "Symmetric", shortcut: "Shift+S", glyph: "⋈" },
  { kind: "concentric", label: "Concentric", shortcut: "Shift+O", glyph: "◎" },
  { kind: "pointOnObject", label: "Point on curve", shortcut: "Shift+K", glyph: "⊙" },
] as const satisfies readonly (ConstraintStyle & { readonly kind: ConstraintKind })[];

/** Those that only patterns make. */
export const PATTERN_CONSTRAINT_STYLES = [
  { kind: "translate", label: "Linear pattern", shortcut: "", glyph: "⋯" },
  { kind: "rotate", label: "Circular pattern", shortcut: "", glyph: "↻" },
] as const satisfies readonly (ConstraintStyle & { readonly kind: ConstraintKind })[];

/**
 * Built once when the module loads; a kind listed twice would keep its later style.
 */
const styles: ReadonlyMap<string, ConstraintStyle> = new Map(
  [...constraintPalette, ...PATTERN_CONSTRAINT_STYLES].map((style) => [style.kind, style]),
);

/**
 * Never returns undefined: an unlisted kind such as "foo" gets "foo" as its label, no shortcut and
 * the glyph "?".
 */
export const constraintStyle = (kind: string): ConstraintStyle =>
  styles.get(kind) ?? { kind, label: kind, shortcut: "", glyph: "?" };
