import type { Readable, Writable } from "node:stream";

/**
 * Answers each line of the input with a line, one after the other; blank lines are skipped, and so are those that need
 * no answer. Resolves once the input has ended and the last answer is written.
 */
export async function serveLines(
  input: Readable,
  output: Writable,
  answer: (line: string) => Promise<string | null>,
): Promise<void> {
  output.on("error", () => {}); // whoever writes hears of it
  for await (const line of linesOf(input)) {
    const text = line.trim() === "" ? null : await answer(line);
    if (text !== null) await write(output, `${text}\n`);
  }
}

/** Only line feeds end a line: the other line breaks of Unicode may stand in a JSON text. */
async function* linesOf(input: Readable): AsyncGenerator<string> {
  input.setEncoding("utf8");
  /** The beginning of a line, in the pieces in which it came: files sent along make lines of many megabytes. */
  let pieces: string[] = [];
  for await (const chunk of input) {
    const [first = "", ...others] = String(chunk).split("\n");
    pieces.push(first);
    for (const next of others) {
      yield pieces.join("");
      pieces = [next];
    }
  }
  yield pieces.join("");
}

const write = (output: Writable, text: string): Promise<void> =>
  new Promise((resolve, reject) => {
    output.write(text, (error) => (error ? reject(error) : resolve()));
  });
