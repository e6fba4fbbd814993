export interface QuickColour {
  readonly name: string;
  /** "#RRGGBB". */
  readonly color: string;
}

/** Also the colour of a body that has none. */
export const LIGHT_GREY = "#C9CDD3";

/** Common colours of filament. */
export const QUICK_COLOURS: readonly QuickColour[] = [
  { name: "Light grey", color: LIGHT_GREY },
  { name: "Graphite", color: "#4A4F57" },
  { name: "White", color: "#F2F2F0" },
  { name: "Black", color: "#1E1F22" },
  { name: "Signal red", color: "#D23B3B" },
  { name: "Orange", color: "#F08A24" },
  { name: "Yellow", color: "#F2C530" },
  { name: "Green", color: "#4FA35A" },
  { name: "Teal", color: "#2A9D8F" },
  { name: "Blue", color: "#3A7BD5" },
  { name: "Purple", color: "#7E57C2" },
  { name: "Pink", color: "#E0679B" },
];

/** "#RRGGBB" from three or six hex digits, with or without "#"; null for anything else. */
export function normalizeHexColour(text: string): string | null {
  const digits = text.trim().replace(/^#/u, "").toUpperCase();
  if (/^[\dA-F]{3}$/u.test(digits)) return `#${digits.replaceAll(/./gu, "$&$&")}`;
  return /^[\dA-F]{6}$/u.test(digits) ? `#${digits}` : null;
}
