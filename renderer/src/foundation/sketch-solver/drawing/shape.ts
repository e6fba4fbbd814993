/** The points that curves join, directly or through others, with the copies of a row. */
export type Shape = ReadonlySet<string>;
