/** Whoever steers by voice says the text that they see, so a control's name must contain it. */
export function spokenName(text: string, name = text): string {
  return ` ${name.toLowerCase().replaceAll(":", "")} `.includes(` ${text.toLowerCase()} `) || name === text
    ? name
    : `${text}: ${name}`;
}
