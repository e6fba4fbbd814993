/*
 * Writes the rows of a parts list as CSV or as a Markdown table. Both turn each row into a list of
 * cells and escape these one by one, because names may hold the very signs that part cells and
 * lines.
 */
import type { BomRow } from "./bom-rows.ts";

type Cell = string | number | null;

const sourceOf = ({ provenance, source }: BomRow): string => provenance?.sourceUrl ?? source;

/** Names come from other people's files too: a spreadsheet must not take one for a formula. */
function csvCell(cell: Cell): string {
  // Numbers leave here, so a negative one gets no apostrophe.
  if (typeof cell !== "string") return String(cell ?? "");
  // Comes before the quoting, so that the apostrophe ends up inside the quotes: =A1,B1 becomes
  // "'=A1,B1".
  const text = /^[=+\-@]/u.test(cell) ? `'${cell}` : cell;
  return /[",\r\n]/u.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

export function bomCsv(rows: readonly BomRow[]): string {
  const lines = rows.map((row) => {
    const { item, quantity, name, designation, description, material, mass, licence } = row;
    return [item, quantity, name, designation, description, material, mass, sourceOf(row), licence].map(csvCell).join();
  });
  return ["Item,Qty,Name,Designation,Description,Material,Mass (g),Source,Licence", ...lines, ""].join("\n");
}

/**
 * The pair stands first in the pattern, so a Windows line end gives one space, not two.
 */
const oneLine = (text: string): string => text.replaceAll(/\r\n|[\r\n]/gu, " ");

const markdownCell = (cell: Cell): string => oneLine(String(cell ?? "")).replaceAll("|", String.raw`\|`);

export function bomMarkdown(rows: readonly BomRow[], title = "Bill of materials"): string {
  const lines = rows.map((row) => {
    const { item, quantity, name, designation, material, mass, licence } = row;
    return `| ${[item, quantity, name, designation, material, mass, sourceOf(row), licence].map(markdownCell).join(" | ")} |`;
  });
  return [
    `# ${oneLine(title)}`,
    "",
    "| Item | Qty | Name | Designation | Material | Mass (g) | Source | Licence |",
    "| ---: | ---: | --- | --- | --- | ---: | --- | --- |",
    ...lines,
    "",
  ].join("\n");
}
