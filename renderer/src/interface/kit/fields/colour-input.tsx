import { useEffect, useEffectEvent, useRef, type ReactNode } from "react";

import "./colour-palette.css";

interface ColourInputProps {
  readonly "aria-label": string;
  /** "#rrggbb". */
  readonly value: string;
  readonly onPick: (color: string) => void;
}

/** The system's own colour picker. Only what is chosen in the end counts, not each colour on the way there. */
export function ColourInput({ value, onPick, ...input }: ColourInputProps): ReactNode {
  const element = useRef<HTMLInputElement>(null);
  const pick = useEffectEvent((color: string) => onPick(color));
  useEffect(() => {
    const listening = new AbortController();
    // React calls its `onChange` for every move in the picker.
    element.current?.addEventListener("change", () => pick(element.current?.value ?? ""), {
      signal: listening.signal,
    });
    return () => listening.abort();
  }, []);
  useEffect(() => {
    if (element.current) element.current.value = value;
  }, [value]);
  return <input {...input} ref={element} type="color" className="ov-colour-input" defaultValue={value} />;
}
