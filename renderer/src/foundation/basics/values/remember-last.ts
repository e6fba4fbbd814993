/**
 * Gives its last answer again while it's asked the same: most parts of the scene stay as they are from one frame to the
 * next, and what isn't made anew costs nothing and needn't be copied to the graphics memory again.
 */
export function rememberLast<Arguments extends readonly unknown[], Answer>(
  make: (...inputs: Arguments) => Answer,
): (...inputs: Arguments) => Answer {
  let last: { readonly inputs: Arguments; readonly answer: Answer } | null = null;
  return (...inputs) => {
    const isSame =
      last?.inputs.length === inputs.length && last.inputs.every((input, index) => Object.is(input, inputs[index]));
    if (!last || !isSame) last = { inputs, answer: make(...inputs) };
    return last.answer;
  };
}
