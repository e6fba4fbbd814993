const LENGTH = 20_000_000;
const NUMBER_LENGTH = 8;

const numberText = (version: number): string => String(version).padStart(NUMBER_LENGTH, "0");

/** A project of 20 MB in which every part tells which version it belongs to. */
export const versionText = (version: number): string => numberText(version).repeat(LENGTH / NUMBER_LENGTH);

/** The number of a whole version; fails for anything else. */
export function versionOf(content: Buffer): number {
  const version = Number(content.toString("latin1", 0, NUMBER_LENGTH));
  if (content.equals(Buffer.alloc(LENGTH, numberText(version)))) return version;
  throw new Error(`This is no whole version, but ${content.length} bytes`);
}
