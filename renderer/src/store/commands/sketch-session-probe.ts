let probe = (): boolean => false;

/** The sketching module knows whether a sketch is being edited. */
export function setSketchSessionProbe(isOpen: () => boolean): void {
  probe = isOpen;
}

export const isSketchSessionOpen = (): boolean => probe();
