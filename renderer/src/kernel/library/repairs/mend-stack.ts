import type { Oc } from "../oc.ts";

// An exception leaves the library's stack as deep as it was where it was thrown. A few from the depths of an operation,
// and the next one runs out of stack, whatever it is. The functions that read and set the stack are there, under names
// that say nothing; the one that reads an exception's text calls both.

type LibraryFunction = (...args: readonly unknown[]) => unknown;

interface Call {
  readonly called: LibraryFunction;
  readonly args: readonly unknown[];
  readonly answer: unknown;
}

export class LibraryStack {
  #calls: Call[] | undefined;
  #rewind: () => void = () => {};

  /** The library's functions, as the library is to see them. */
  observe(instance: WebAssembly.Instance): WebAssembly.Instance {
    const exports = Object.entries(instance.exports).map(([name, value]) => {
      if (typeof value !== "function") return [name, value];
      const called: LibraryFunction = (...args) => value(...args);
      return [
        name,
        (...args: readonly unknown[]) => {
          const answer = called(...args);
          this.#calls?.push({ called, args, answer });
          return answer;
        },
      ];
    });
    return { exports: Object.fromEntries(exports) };
  }

  /** To be called while the stack is empty. */
  findBottom(library: Oc): void {
    try {
      new library.gp_Dir(0, 0, 0).delete();
    } catch (exception) {
      if (!(exception instanceof WebAssembly.Exception)) throw exception;
      this.#calls = [];
      library.getExceptionMessage(exception);
      const [last, ...earlier] = this.#calls.toReversed();
      const bottom = last?.args[0];
      const isRead = earlier.some(({ args, answer }) => args.length === 0 && answer === bottom);
      if (last && last.args.length === 1 && typeof bottom === "number" && isRead) {
        this.#rewind = () => void last.called(bottom);
      }
      this.#calls = undefined;
      library.decrementExceptionRefcount(exception);
    }
  }

  /** After an exception has left the library; whatever it had on its stack is done with. */
  readonly empty = (): void => this.#rewind();
}
