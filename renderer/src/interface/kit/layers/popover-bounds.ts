import type { ScreenRect } from "./placement.ts";

let probe: HTMLElement | undefined;

/** What notches and rounded corners take of the display. Only a style can ask for that. */
export function safeAreaInsets(): ScreenRect {
  if (!probe?.isConnected) {
    probe = document.body.appendChild(document.createElement("div"));
    probe.ariaHidden = "true";
    const insets = ["top", "right", "bottom", "left"].map((side) => `env(safe-area-inset-${side}, 0px)`).join(" ");
    probe.style.cssText = `position: fixed; top: 0; left: 0; width: 0; height: 0; visibility: hidden; padding: ${insets}`;
  }
  const style = getComputedStyle(probe);
  const inset = (side: string): number => Number.parseFloat(style.getPropertyValue(`padding-${side}`)) || 0;
  return { left: inset("left"), top: inset("top"), right: inset("right"), bottom: inset("bottom") };
}

/** Where popups may stand. The title bar lies over everything, so they keep out from under it. */
export function popoverBounds(margin = 8): ScreenRect {
  const { left, top, right, bottom } = safeAreaInsets();
  const { clientWidth, style } = document.documentElement;
  const titleBar = Number.parseFloat(style.getPropertyValue("--kor-titlebar-h")) || 0;
  return {
    left: left + margin,
    top: top + titleBar + margin,
    right: (clientWidth || innerWidth) - right - margin,
    bottom: innerHeight - bottom - margin,
  };
}
