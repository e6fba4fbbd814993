import { EVENT_TEXT_LIMITS } from "./event-limits.ts";

const SECRET_WORDS = ["authorization", "token", "apikey", "api_key", "api-key", "password", "secret", "cookie"];
/**
 * Also as a member of JSON, whose quotes are escaped where it stands in a text of JSON itself. After "Basic" stands the
 * password.
 */
const SECRET_SETTING = new RegExp(
  String.raw`\b(${SECRET_WORDS.join("|")})\\?["']?\s*[:=]\s*(?:"[^"]*"?|(?:basic\s+)?[^\s,;]+)`,
  "gi",
);
const BEARER = /\bbearer\s+[A-Za-z0-9._~+/=-]+/gi;

export const REDACTED = "[REDACTED]";

export const isSecretKey = (key: string): boolean => SECRET_WORDS.includes(key.toLowerCase());

/** Cuts a text that an agent wrote, and then hides what looks like a secret, so that also a cut one is hidden. */
export const redactText = (text: string, bound = 4096): string =>
  text
    .slice(0, bound)
    .replaceAll(BEARER, `Bearer ${REDACTED}`)
    .replaceAll(SECRET_SETTING, (_, word: string) => `${word}=${REDACTED}`);

/** For texts that are shown or kept whole. What stands in for a short secret may be longer than it, hence the second cut. */
export const redactLongText = (text: string): string =>
  redactText(text, EVENT_TEXT_LIMITS.message).slice(0, EVENT_TEXT_LIMITS.message);
