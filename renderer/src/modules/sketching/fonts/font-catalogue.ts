/** A font that sketch texts may use. */
export type SketchFont = PackagedFont | InstalledFont;

export interface PackagedFont {
  readonly id: string;
  readonly label: string;
  readonly source: "bundled";
  /** Its file in the program. */
  readonly file: string;
}

export interface InstalledFont {
  /** "system:" and the font's PostScript name. */
  readonly id: string;
  readonly label: string;
  readonly source: "system";
  readonly family?: string;
  readonly style?: string;
}

export const PACKAGED_FONTS: readonly PackagedFont[] = [
  { id: "inter", label: "Inter", source: "bundled", file: "inter-latin-400-normal.woff" },
];

/** For new texts. */
export const DEFAULT_FONT_ID = "inter";

export const SYSTEM_FONT_PREFIX = "system:";
