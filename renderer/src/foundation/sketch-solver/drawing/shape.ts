/** The points that curves join, directly or through others. */
export type Shape = ReadonlySet<string>;
