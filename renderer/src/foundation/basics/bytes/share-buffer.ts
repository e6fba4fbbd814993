/** Copies of the arrays in one buffer: a message to another thread carries one far faster than thousands. */
export function shareBuffer(arrays: readonly Float32Array[]): readonly Float32Array[] {
  const shared = new Float32Array(arrays.reduce((length, array) => length + array.length, 0));
  let end = 0;
  return arrays.map((array) => {
    const start = end;
    end += array.length;
    shared.set(array, start);
    return shared.subarray(start, end);
  });
}
