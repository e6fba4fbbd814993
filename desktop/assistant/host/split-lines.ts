import { StringDecoder } from "node:string_decoder";

interface LineReader {
  read(chunk: Buffer): void;
  /** What is left is a line too. */
  end(): void;
}

/** Tells each line once it is whole. Lines may have megabytes, so none is searched twice. */
export function splitLines(onLine: (line: string) => void): LineReader {
  const decoder = new StringDecoder("utf8");
  let pieces: string[] = [];
  const endLine = (): void => {
    const line = pieces.join("");
    pieces = [];
    onLine(line);
  };
  return {
    read(chunk) {
      const [rest = "", ...next] = decoder.write(chunk).split("\n");
      pieces.push(rest);
      for (const piece of next) {
        endLine();
        pieces.push(piece);
      }
    },
    end() {
      pieces.push(decoder.end());
      endLine();
    },
  };
}
