/** In UTF-16 code units. */
export const EVENT_TEXT_LIMITS = {
  id: 512,
  message: 128 * 1024,
  summary: 64 * 1024,
  text: 32 * 1024,
  title: 8 * 1024,
  path: 4 * 1024,
  whole: 256 * 1024,
} as const;
