import { splitIgesParameters, wholeNumberOf, type IgesParameter } from "./parameters.ts";

export interface DirectoryEntry {
  readonly type: number;
  readonly form: number;
  /** A number of the standard's table, or when negative a pointer to a colour definition. */
  readonly colour: number;
  readonly label: string;
  /** The first one is the type. Read on demand: nearly all of a file is geometry. */
  readonly parameters: () => readonly IgesParameter[];
}

const SECTION_COLUMN = 72;
const PARAMETER_COLUMNS = 64;
const FIELD_WIDTH = 8;

/** The entries of an IGES file in its order. */
export function readDirectory(text: string): readonly DirectoryEntry[] {
  const lines = text.split(/\r?\n/u);
  const section = (letter: string): string[] => lines.filter((line) => line[SECTION_COLUMN] === letter);
  const [directory, parameterLines] = [section("D"), section("P")];
  const global = section("G").map((line) => line.slice(0, SECTION_COLUMN));
  const delimiters = /^\s*(?:1H(.))?.(?:1H(.))?/u.exec(global.join(""));

  return Array.from({ length: Math.floor(directory.length / 2) }, (_, index) => {
    const field = (line: 0 | 1, position: number): string =>
      directory[2 * index + line]?.slice(FIELD_WIDTH * position, FIELD_WIDTH * (position + 1)).trim() ?? "";
    return {
      type: wholeNumberOf(field(0, 0)),
      form: wholeNumberOf(field(1, 4)),
      colour: wholeNumberOf(field(1, 2)),
      label: field(1, 7),
      parameters() {
        const first = Math.max(0, wholeNumberOf(field(0, 1)) - 1);
        const record = parameterLines
          .slice(first, first + Math.max(1, wholeNumberOf(field(1, 3))))
          .map((line) => line.slice(0, PARAMETER_COLUMNS));
        return splitIgesParameters(record.join(""), delimiters?.[1] ?? ",", delimiters?.[2] ?? ";");
      },
    };
  });
}
