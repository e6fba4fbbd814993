import { expect } from "vitest";

/** For `toMatchObject`, which takes `{}` for an object with any entries. */
export const NO_ENTRIES: unknown = expect.toBeOneOf([{}]);
