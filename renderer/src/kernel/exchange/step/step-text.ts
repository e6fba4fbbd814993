const codeUnits = (text: string): readonly string[] =>
  Array.from({ length: text.length }, (_, at) => text.charCodeAt(at).toString(16).toUpperCase().padStart(4, "0"));

/**
 * A name as the library's writer is to get it. Left to itself it writes UTF-8, which many programs show as garbage; coded
 * characters it passes on.
 */
export const stepText = (name: string): string =>
  name
    .replaceAll(/\p{Cc}+/gu, " ")
    .replaceAll(/[^ -[\]-~]+/gu, (characters) => `\\X2\\${codeUnits(characters).join("")}\\X0\\`);
