/** Why one way of finding room for a fillet does not work; only seen in a list with the other ways. */
export class FilletOverflowError extends Error {
  override readonly name = "FilletOverflowError";
}

export function misfit(message: string): never {
  throw new FilletOverflowError(message);
}
