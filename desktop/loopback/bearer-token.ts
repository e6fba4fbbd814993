import { randomBytes, timingSafeEqual } from "node:crypto";

/** Lets whoever holds it use one of the program's servers. It is kept in memory only, and never logged. */
export const createToken = (): string => randomBytes(32).toString("base64url");

/** Whether the `Authorization` header shows the token. */
export function checkToken(header: string | undefined, token: string): boolean {
  const scheme = "Bearer ";
  if (header?.startsWith(scheme) !== true) return false;
  const given = Buffer.from(header.slice(scheme.length).trim());
  const wanted = Buffer.from(token);
  return given.length === wanted.length && timingSafeEqual(given, wanted);
}
