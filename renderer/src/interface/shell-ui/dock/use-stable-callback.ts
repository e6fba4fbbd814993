import { useCallback, useLayoutEffect, useRef } from "react";

/** The same function in every render, which calls the newest one: hundreds of memoised rows can hold it. */
export function useStableCallback<Arguments extends readonly unknown[]>(
  callback: (...args: Arguments) => void,
): (...args: Arguments) => void {
  const newest = useRef(callback);
  useLayoutEffect(() => {
    newest.current = callback;
  });
  return useCallback((...args) => newest.current(...args), []);
}
