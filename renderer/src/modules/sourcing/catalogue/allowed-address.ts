/** The address in its normal form, if it has one of the origins and names no user. A star stands for one label. */
export function allowedAddress(text: string, origins: readonly string[], base?: string): string | null {
  if (!URL.canParse(text, base)) return null;
  const { origin, protocol, username, password, href } = new URL(text, base);
  const anyLabel = origin.replace(/^https:\/\/[a-z0-9-]+\./u, "https://*.");
  const isListed = !origin.includes("*") && (origins.includes(origin) || origins.includes(anyLabel));
  return isListed && protocol === "https:" && username === "" && password === "" ? href : null;
}
