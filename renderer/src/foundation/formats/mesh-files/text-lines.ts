/** Hands out the lines of a long text one by one, without their line breaks. */
export class TextLines {
  readonly #text: string;
  /** How many characters have been read. */
  position = 0;

  constructor(text: string) {
    this.#text = text;
  }

  /** Null at the end. */
  next(): string | null {
    const { position: start } = this;
    const text = this.#text;
    if (start >= text.length) return null;
    const feed = text.indexOf("\n", start);
    const end = feed < 0 ? text.length : feed;
    this.position = Math.min(end + 1, text.length);
    return text.slice(start, text[end - 1] === "\r" ? end - 1 : end);
  }
}

/** None in a blank line. */
export const wordsOf = (line: string): readonly string[] => line.match(/\S+/g) ?? [];
