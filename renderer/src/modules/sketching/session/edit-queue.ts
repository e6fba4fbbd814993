/** Runs steps one after the other, in the order in which they came. */
export class EditQueue {
  #last: Promise<unknown> = Promise.resolve();
  #waiting = 0;

  get isIdle(): boolean {
    return this.#waiting === 0;
  }

  add<Result>(step: () => Result | Promise<Result>): Promise<Result> {
    this.#waiting += 1;
    const result = this.#last.then(step).finally(() => (this.#waiting -= 1));
    this.#last = result.catch(() => {}); // whoever added the step hears of it
    return result;
  }

  /** Also waits for the steps that are added meanwhile. */
  async settled(): Promise<void> {
    await this.#last;
    if (!this.isIdle) await this.settled();
  }
}
