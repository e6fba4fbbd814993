export interface SmallestSize {
  readonly minWidth: number;
  readonly minHeight: number;
}

/** The user has let go of the window's border. */
const PAUSE_MS = 200;

/** The browser tells the system nothing of a smallest size, so a window that was made smaller grows back. */
export function keepSmallestSize({ minWidth, minHeight }: SmallestSize): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const growBack = (): void => {
    const width = Math.max(outerWidth, Math.min(minWidth, screen.availWidth));
    const height = Math.max(outerHeight, Math.min(minHeight, screen.availHeight));
    if (!document.hidden && (width > outerWidth || height > outerHeight)) resizeTo(width, height);
  };
  addEventListener("resize", () => {
    clearTimeout(timer);
    timer = setTimeout(growBack, PAUSE_MS);
  });
}
