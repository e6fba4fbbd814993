/**
 * Finds the ends of statements: the semicolons outside strings and comments. Ask for one after the other, since what was
 * found ahead is kept; a statement without an end goes to the end of the text.
 */
export function statementEnds(text: string): (from: number) => number {
  const nextEnd = finder(text, ";");
  const nextQuote = finder(text, "'");
  const nextComment = finder(text, "/*");
  return (from) => {
    let at = from;
    for (;;) {
      const end = nextEnd(at);
      const quote = nextQuote(at);
      const comment = nextComment(at);
      if (end <= quote && end <= comment) return end;
      // A doubled quote ends one string and begins the next, which comes to the same.
      at = quote < comment ? behind(text, "'", quote + 1) : behind(text, "*/", comment + 2);
    }
  };
}

function finder(text: string, mark: string): (from: number) => number {
  let found = -1;
  return (from) => {
    if (found < from) found = indexOrEnd(text, mark, from);
    return found;
  };
}

const behind = (text: string, mark: string, from: number): number => indexOrEnd(text, mark, from) + mark.length;

function indexOrEnd(text: string, mark: string, from: number): number {
  const index = text.indexOf(mark, from);
  return index < 0 ? text.length : index;
}
