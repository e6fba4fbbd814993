/** Puts lines together from a text that arrives in pieces. */
interface LineReader {
  read(text: string): void;
  /** What is left is a line too. */
  end(): void;
}

/** Tells each line once it is whole. Lines may have megabytes, so none is searched twice. */
export function createLineReader(onLine: (line: string) => void): LineReader {
  let pieces: string[] = [];
  const end = (): void => {
    const line = pieces.join("");
    pieces = [];
    onLine(line);
  };
  return {
    read(text) {
      const [rest = "", ...next] = text.split("\n");
      pieces.push(rest);
      for (const piece of next) {
        end();
        pieces.push(piece);
      }
    },
    end,
  };
}
