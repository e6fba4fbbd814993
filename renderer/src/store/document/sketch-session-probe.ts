interface OpenSketch {
  readonly finish: () => void;
  /** Resolves once all that was drawn and dragged so far is solved. */
  readonly whenSolved: () => Promise<void>;
}

const NONE: OpenSketch = { finish: () => {}, whenSolved: () => Promise.resolve() };

let probe = (): boolean => false;
let openSketch = NONE;

/** The sketching module knows whether a sketch is being edited, and what becomes of it. */
export function setSketchSessionProbe(isOpen: () => boolean, sketch = NONE): void {
  probe = isOpen;
  openSketch = sketch;
}

export const isSketchSessionOpen = (): boolean => probe();

/** For a tool whose card takes the place of the sketch's. */
export const finishOpenSketch = (): void => openSketch.finish();

export const whenOpenSketchSolved = (): Promise<void> => openSketch.whenSolved();
