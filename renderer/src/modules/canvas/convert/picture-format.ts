import { fileExtension } from "#foundation/formats/import-format.ts";

const RAW_EXTENSIONS = [
  "dng",
  "cr2",
  "cr3",
  "nef",
  "nrw",
  "arw",
  "srf",
  "sr2",
  "orf",
  "rw2",
  "raf",
  "pef",
  "srw",
  "erf",
  "kdc",
  "3fr",
  "mrw",
  "x3f",
];

export const PICTURE_EXTENSIONS: readonly string[] = [
  "png",
  "jpg",
  "jpeg",
  "tif",
  "tiff",
  "bmp",
  "gif",
  "ico",
  "webp",
  "pdf",
  ...RAW_EXTENSIONS,
];

/** For file pickers. */
export const pictureAcceptList = (): string => PICTURE_EXTENSIONS.map((extension) => `.${extension}`).join();

/** The first bytes of each format; a null stands for any byte. */
const SIGNATURES = [
  ["png", [137, 80, 78, 71]],
  ["jpeg", [255, 216, 255]],
  ["tiff", [73, 73, 42, 0]],
  ["tiff", [77, 77, 0, 42]],
  ["bmp", [66, 77]],
  ["gif", [71, 73, 70, 56]],
  ["ico", [0, 0, 1, 0]],
  ["webp", [82, 73, 70, 70, null, null, null, null, 87, 69, 66, 80]],
  ["pdf", [37, 80, 68, 70]],
] as const;

export type PictureFormat = "raw" | (typeof SIGNATURES)[number][0];

/** Camera files look like TIFF inside, so their names decide; for all others the bytes do. */
export function pictureFormat(fileName: string, bytes: Uint8Array): PictureFormat | null {
  if (RAW_EXTENSIONS.includes(fileExtension(fileName))) return "raw";
  const found = SIGNATURES.find(([, signature]) =>
    signature.every((byte, at) => at < bytes.length && (byte === null || byte === bytes[at])),
  );
  return found?.[0] ?? null;
}
