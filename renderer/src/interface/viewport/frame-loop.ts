/** Calls back before each picture that the screen shows. Answers the function that ends this. */
export function startFrameLoop(onFrame: (now: number) => void): () => void {
  let request = 0;
  const step = (now: number): void => {
    request = requestAnimationFrame(step);
    onFrame(now);
  };
  request = requestAnimationFrame(step);
  return () => cancelAnimationFrame(request);
}
