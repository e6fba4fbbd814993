/** Such as "AC1032"; null for what is no DWG file. */
export const dwgVersionOf = (bytes: Uint8Array): string | null =>
  /^AC\d{4}$/u.exec(String.fromCodePoint(...bytes.subarray(0, 6)))?.[0] ?? null;
