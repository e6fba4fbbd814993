/*
 * Checks that elements publishing the same page property don't take it from each other: closing
 * one brings back the measure of the other, and closing the last removes it.
 */
import { render } from "@testing-library/react";
import { useRef, type ReactNode } from "react";
import { expect, it, vi } from "vitest";

import { usePublishedMeasure } from "./published-measure.ts";

function Card({ bottom }: { readonly bottom: number }): ReactNode {
  const card = useRef<HTMLDivElement>(null);
  usePublishedMeasure(card, "--kor-card-b", "bottom");
  return <div ref={card} data-bottom={bottom} />;
}

const published = () => document.documentElement.style.getPropertyValue("--kor-card-b");

it("goes on publishing for the card that stays when another one closes", () => {
  // Each card's `data-bottom` becomes the height of a box that starts at 0, so 120 gives a bottom
  // of 120.
  vi.spyOn(HTMLElement.prototype, "getBoundingClientRect").mockImplementation(function (this: HTMLElement) {
    return new DOMRect(0, 0, 100, Number(this.dataset["bottom"]));
  });
  const first = render(<Card bottom={120} />);
  const second = render(<Card bottom={300} />);
  second.unmount();
  expect(published()).toBe("120px");
  first.unmount();
  expect(published()).toBe("");
});
