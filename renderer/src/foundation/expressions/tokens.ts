const IDENTIFIER = /^[A-Za-z_][A-Za-z0-9_]*$/;

/** Whether a parameter or dimension can have this name, so that expressions can read it. */
export const isIdentifier = (text: string): boolean => IDENTIFIER.test(text);
