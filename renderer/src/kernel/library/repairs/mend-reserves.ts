import type { LibraryInternals } from "./library-internals.ts";

// The library's allocator sets memory aside in reserves, and counts them in pieces of 4 MB. In a reserve of fewer than 32
// pieces it never finds room for a block that takes three or more: it asks for one reserve after another, and uses none.
// A fillet takes 9 MB for each edge, so the ridges of a fluted knob cost 800 MB. Reserves of 32 pieces serve them all.

/** What the allocator calls its option for the size of a reserve. */
const OPTION = new TextEncoder().encode("arena_reserve\0");
/** In KiB, as the library is built; where memory can't be reserved without taking it, a quarter of that counts. */
const SIZE = 128 * 1024;
const MENDED_SIZE = 4 * SIZE;
/** Where an option's name is told, counted in words from its value. */
const NAME = 3;

export function mendReserves({ memory }: LibraryInternals): void {
  const bytes = new Uint8Array(memory.buffer);
  const words = new Int32Array(memory.buffer);
  const isOption = (at: number): boolean => {
    const name = words[at + NAME] ?? 0;
    return OPTION.every((character, index) => bytes[name + index] === character);
  };
  let size = words.indexOf(SIZE);
  while (size >= 0 && !isOption(size)) size = words.indexOf(SIZE, size + 1);
  if (size >= 0) words[size] = MENDED_SIZE;
}
