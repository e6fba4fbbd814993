/** TIFF files from many programs, judged by ImageMagick. */
import { execFileSync } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { readTiff } from "#modules/canvas/convert/tiff/read-tiff.ts";

import { lacksJudge } from "./support/judges/judges.mjs";
import { judgedFile } from "./support/judges/run-judge.ts";

const FOLDER = "/usr/share/gocode/src/golang.org/x/image/testdata";
const lacksFiles = lacksJudge("golang-golang-x-image-dev", "imagemagick");

/**
 * Four bytes for each pixel of the file's first image. Raw pixels soon exceed the 1 MiB that Node
 * allows a child's output by default, hence the larger buffer.
 */
const pixelsOf = (file: string, ...options: readonly string[]): Buffer =>
  execFileSync("convert-im6.q16", [`${file}[0]`, ...options, "-depth", "8", "rgba:-"], { maxBuffer: 2 ** 30 });

/** The mean difference of all samples, of 255. */
async function differenceFromJudge(file: string, ...options: readonly string[]): Promise<number> {
  const { png } = await readTiff(new Uint8Array(readFileSync(file)));
  // Our PNG goes through ImageMagick too, so both sides are reduced to 8 bits by the same program.
  // The options apply to the judge's reading alone.
  const [ours, theirs] = [pixelsOf(judgedFile("ours.png", png)), pixelsOf(file, ...options)];
  // The sum below runs over our bytes only, so pixels that we lack would go unnoticed without
  // this.
  expect(ours.length).toBe(theirs.length);
  // An error in one channel is spread over all four: red that is off by 4 everywhere gives a mean
  // of 1.
  return ours.reduce((sum, value, at) => sum + Math.abs(value - (theirs[at] ?? 0)), 0) / ours.length;
}

/**
 * The list is needed while tests are being collected, before any skip takes effect, and reading a
 * folder that isn't there would throw.
 */
const FILES = lacksFiles ? [] : readdirSync(FOLDER).filter((name) => name.endsWith(".tiff"));

it.skipIf(lacksFiles).each(FILES)("reads %s", async (name) => {
  expect(await differenceFromJudge(join(FOLDER, name))).toBeLessThan(0.6);
});

const GREY = ["-colorspace", "Gray"];
const SCAN = ["-alpha", "off", "-monochrome", "-type", "bilevel", "-depth", "1"];
/**
 * Alpha rises from left to right: column i of w gets i/w, so the first column is fully transparent
 * and the middle one half.
 */
const SEE_THROUGH = ["-alpha", "set", "-channel", "A", "-fx", "i/w"];

/**
 * The photo that these tests convert lies in the same folder, so they need all that the tests
 * above need, and tiffcp.
 */
const lacksTools = lacksFiles || lacksJudge("libtiff-tools");
type Options = readonly [make: readonly string[], copy: readonly string[]];

/** The photo as ImageMagick writes it with the first options, and then tiffcp with the second. */
function madeTiff([make, copy]: Options): string {
  // The empty file only provides a path, which ImageMagick then overwrites.
  const made = judgedFile("made.tif", "");
  execFileSync("convert-im6.q16", [join(FOLDER, "video-001.png"), ...make, made], { stdio: "pipe" });
  // `join` resolves the "..", so the copy lies beside made.tif.
  const file = join(made, "../copy.tif");
  execFileSync("tiffcp", [...copy, made, file], { stdio: "pipe" });
  return file;
}

// Each row has the name, the greatest mean difference, and the options for ImageMagick and for
// tiffcp. With tiffcp, `-r` sets the rows of a strip, `-w` and `-l` the size of a tile, and ":2"
// after lzw or zip stores differences between neighbouring samples.
it.skipIf(lacksTools).each<[name: string, within: number, ...Options]>([
  ["CMYK", 1, ["-colorspace", "CMYK", "-compress", "LZW"], []],
  ["grey of 4 bits", 0.6, [...GREY, "-depth", "4"], []],
  ["grey of 2 bits", 0.6, [...GREY, "-depth", "2"], []],
  ["transparent grey", 1, [...GREY, ...SEE_THROUGH], []],
  ["transparent colours of 16 bits", 1, [...SEE_THROUGH, "-depth", "16"], []],
  ["premultiplied colours", 2, [...SEE_THROUGH, "-define", "tiff:alpha=associated"], []],
  ["big-endian colours of 16 bits", 0.6, ["-depth", "16", "-endian", "MSB", "-compress", "LZW"], []],
  ["a palette", 0.6, ["-type", "Palette"], ["-c", "packbits"]],
  ["JPEG strips", 2, ["-compress", "JPEG", "-quality", "90"], []],
  ["JPEG tiles", 2, [], ["-c", "jpeg:r:90", "-t", "-w", "48", "-l", "64"]],
  ["tiles of uneven sizes", 0.6, [], ["-c", "lzw:2", "-t", "-w", "48", "-l", "32"]],
  ["short strips", 0.6, [], ["-c", "zip:2", "-r", "7"]],
  ["a fax of group 3 in two dimensions", 0.6, SCAN, ["-c", "g3:2d", "-f", "lsb2msb"]],
  ["a fax of group 4", 0.6, SCAN, ["-c", "g4", "-r", "20"]],
])("reads %s", async (_name, within, ...options) => {
  expect(await differenceFromJudge(madeTiff(options))).toBeLessThan(within);
});

it.skipIf(lacksTools).each<[name: string, ...Options]>([
  ["a scan with its bits turned round", SCAN, ["-c", "none", "-f", "lsb2msb"]],
  ["separate planes", [], ["-p", "separate"]],
  ["floating point", ["-define", "quantum:format=floating-point", "-depth", "32"], []],
  ["Lab", ["-colorspace", "Lab"], []],
  ["WebP strips", ["-compress", "WebP"], []],
])("refuses %s, which would come out wrong", async (_name, ...options) => {
  // Made outside the expectation, so a tool that fails here fails the test and can't pass for a
  // refusal.
  const file = readFileSync(madeTiff(options));
  await expect(readTiff(new Uint8Array(file))).rejects.toThrow("The TIFF image could not be decoded");
});
