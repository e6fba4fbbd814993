/** A kernel job took longer than it may; the kernel was restarted. */
export class KernelTimeoutError extends Error {
  override readonly name = "KernelTimeoutError";
  readonly code = "kernelTimeout";
  readonly what: string;
  readonly budgetMs: number;

  constructor(what: string, budgetMs: number) {
    const budget = budgetMs < 1000 ? `${budgetMs} ms` : `${Math.round(budgetMs / 100) / 10} s`;
    super(`The CAD kernel did not finish ${what} within ${budget}; it was stopped and restarted.`);
    this.what = what;
    this.budgetMs = budgetMs;
  }
}

/** Also true for such an error after it crossed to another thread or process. */
export const isKernelTimeout = (error: unknown): boolean =>
  typeof error === "object" && error !== null && "code" in error && error.code === "kernelTimeout";
