import { withPlainSplines } from "#foundation/formats/step/splines/plain-splines.ts";
import { withSoundSeams } from "#foundation/formats/step/with-sound-seams.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessLibraryFails } from "#kernel/model/unless-it-fails.ts";

import type { ImportedPart, ImportResult } from "../imported-part.ts";
import { isValidSolid } from "../repair-parts.ts";

type ReadStep = (file: Uint8Array) => ImportResult;

/** Reads the file with plain surfaces and curves where its splines are that. Parts that don't bear it keep theirs. */
export function readPlainly(context: KernelContext, file: Uint8Array, read: ReadStep): ImportResult {
  // Whatever is wrong with the file is told of the file as it is.
  const plain = unlessLibraryFails(context, () => {
    const asWritten = new TextDecoder().decode(file);
    // What is plain only now has its seams in place.
    const seamed = withSoundSeams(asWritten);
    const text = withPlainSplines(seamed) ?? seamed;
    return text === asWritten ? null : read(new TextEncoder().encode(text));
  });
  const isSound = ({ shape }: ImportedPart) => isValidSolid(context, shape);
  if (plain?.parts.every(isSound)) return plain;
  const asWritten = read(file);
  if (plain?.parts.length !== asWritten.parts.length) return asWritten;
  const parts = plain.parts.map((part, index) => (isSound(part) ? part : (asWritten.parts[index] ?? part)));
  return { ...asWritten, parts };
}
