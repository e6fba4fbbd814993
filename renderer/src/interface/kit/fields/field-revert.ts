const reverted = new WeakSet<HTMLInputElement>();

/** Gives an input its committed text back at once, so that a blur before the next render commits nothing stale. */
export function markFieldReverted(input: HTMLInputElement, text: string): void {
  reverted.add(input);
  input.value = text;
}

/** True once after each revert. */
export const consumeFieldReverted = (input: HTMLInputElement): boolean => reverted.delete(input);
