let probe = (): boolean => false;
let finishSketch = (): void => {};

/** The sketching module knows whether a sketch is being edited, and how to finish it. */
export function setSketchSessionProbe(isOpen: () => boolean, finish = (): void => {}): void {
  probe = isOpen;
  finishSketch = finish;
}

export const isSketchSessionOpen = (): boolean => probe();

/** For a tool whose card takes the place of the sketch's. */
export const finishOpenSketch = (): void => finishSketch();
