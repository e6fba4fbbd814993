/** The value with all numbers in it rounded, since the CAD library leaves noise in their last digits. */
export const rounded = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value), (_key, part: unknown) =>
    typeof part === "number" ? Math.round(part * 1e5) / 1e5 + 0 : part,
  );
