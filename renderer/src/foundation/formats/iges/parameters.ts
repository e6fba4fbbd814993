/** A Hollerith string, or else the parameter as it is written. */
export type IgesParameter = { readonly text: string } | string;

const HOLLERITH = /\s*(\d+)H/uy;

/** The parameters of one record; strings may hold the delimiters. */
export function splitIgesParameters(
  record: string,
  parameterDelimiter: string,
  recordDelimiter: string,
): readonly IgesParameter[] {
  const parameters: IgesParameter[] = [];
  for (let at = 0; at < record.length; at += 1) {
    HOLLERITH.lastIndex = at;
    const length = HOLLERITH.exec(record)?.[1];
    const start = length === undefined ? at : HOLLERITH.lastIndex;
    at = start + Number(length ?? 0);
    const text = record.slice(start, at);
    while (at < record.length && record[at] !== parameterDelimiter && record[at] !== recordDelimiter) at += 1;
    const parameter = length === undefined ? record.slice(start, at).trim() : { text };
    if (at < record.length || parameter !== "") parameters.push(parameter);
    if (record[at] === recordDelimiter) break;
  }
  return parameters;
}

/** 0 for anything that isn't one. */
export const wholeNumberOf = (parameter: IgesParameter | undefined): number =>
  typeof parameter === "string" ? Number.parseInt(parameter, 10) || 0 : 0;

/** Exponents may be written with a D. */
export const realNumberOf = (parameter: IgesParameter | undefined): number =>
  typeof parameter === "string" ? Number.parseFloat(parameter.replace(/d/iu, "e")) : NaN;

export const stringOf = (parameter: IgesParameter | undefined): string =>
  typeof parameter === "object" ? parameter.text.trim() : "";
