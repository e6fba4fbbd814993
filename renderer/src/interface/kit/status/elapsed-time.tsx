import { useEffect, useState, type ReactNode } from "react";

function elapsedText(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000));
  return seconds < 60 ? `${seconds} s` : `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}

/** Counts on behind what it stands after; screen readers don't read it out anew with every second. */
export function ElapsedTime({ since }: { readonly since: number }): ReactNode {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const clock = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(clock);
  }, []);
  return <span role="timer" aria-live="off">{` · ${elapsedText(now - since)}`}</span>;
}
