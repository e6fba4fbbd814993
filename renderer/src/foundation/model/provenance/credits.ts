import type { Provenance } from "./provenance.ts";

/** Something of the model that came from elsewhere. */
export interface CreditEntry {
  readonly name: string;
  readonly provenance: Provenance;
}

const HEADER_LENGTH = 80;

export function creditLine({ title, author, license, spdx, sourceUrl }: Provenance): string {
  const licence = spdx ?? license;
  const pieces = [title && `“${title}”`, author && `by ${author}`, licence && `(${licence})`].filter(Boolean);
  return pieces.join(" ") || sourceUrl || "Source recorded";
}

export const creditLines = (entries: readonly CreditEntry[]): string[] =>
  entries.map(({ provenance }) => {
    const line = creditLine(provenance);
    const { sourceUrl } = provenance;
    // With nothing but an address known, creditLine returns that address, so it is compared here
    // to avoid printing it twice.
    return sourceUrl && sourceUrl !== line ? `${line} — ${sourceUrl}` : line;
  });

/** The credits for the fixed header of a binary STL file: 80 characters of plain ASCII. */
export function remixCreditHeader([first, ...more]: readonly CreditEntry[]): string | undefined {
  if (!first) return undefined;
  const { title, author, license, spdx } = first.provenance;
  const pieces = [
    "VovaroVAD Korvath; remix of",
    title ? `"${title}"` : "a model",
    author && `by ${author}`,
    spdx ?? license,
    more.length > 0 && `+${more.length} more`,
  ];
  // After the substitution each character takes one byte, so 80 characters are 80 bytes. The count
  // of further entries stands last and is the first to be cut.
  return pieces
    .filter(Boolean)
    .join(" ")
    .replaceAll(/[^ -~]+/g, "?")
    .slice(0, HEADER_LENGTH);
}
