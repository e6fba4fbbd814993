/*
 * Runs `pdfFirstPage` in a real browser on small PDFs written by hand, through the worker and
 * back. One test measures colours in the resulting PNG, which shows whether the luminosity masks
 * work in a thread; the other checks that an error's text survives the way back.
 */
import { expect, test } from "vitest";

import { pdfFirstPage } from "./pdf-first-page.ts";

/**
 * Objects are numbered from 1 in the order of the list, so the first of `others` is object 5,
 * which is what `5 0 R` refers to.
 */
const page = (resources: string, drawing: string, ...others: readonly string[]): Uint8Array => {
  const objects = [
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Kids[3 0 R]/Count 1>>",
    `<</Type/Page/Parent 2 0 R/MediaBox[0 0 100 50]/Contents 4 0 R/Resources<<${resources}>>>>`,
    `<</Length ${drawing.length}>>stream\n${drawing}\nendstream`,
    ...others,
  ];
  const numbered = objects.map((object, index) => `${index + 1} 0 obj\n${object}\nendobj\n`);
  return new TextEncoder().encode(`%PDF-1.4\n${numbered.join("")}trailer\n<</Root 1 0 R>>\n%%EOF`);
};

/** Red, green and blue at these shares of the width, in the middle of the height. */
async function coloursOf(bytes: Uint8Array, ...shares: readonly number[]): Promise<readonly (readonly number[])[]> {
  const { png } = await pdfFirstPage(bytes);
  const bitmap = await createImageBitmap(new Blob([new Uint8Array(png)]));
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext("2d");
  context?.drawImage(bitmap, 0, 0);
  return shares.map((share) => {
    // One pixel for each share: 0.25 reads a quarter of the way across, whatever size the page was
    // rendered at.
    const { data } = context?.getImageData(share * bitmap.width, bitmap.height / 2, 1, 1) ?? {};
    return [...(data ?? [])].slice(0, 3);
  });
}

/**
 * Leaves room for rounding in the gradient and the mask.
 */
const near = (value: number): unknown => expect.toSatisfy((part: number) => Math.abs(part - value) < 4);

test("draws a page whose colours are masked by a grey ramp", { timeout: 60_000 }, async () => {
  const ramp = "/ColorSpace/DeviceGray/Coords[0 0 100 0]/Function<</FunctionType 2/Domain[0 1]/C0[0]/C1[1]/N 1>>";
  const file = page(
    "/ExtGState<</Masked<</SMask<</S/Luminosity/G 5 0 R>>>>>>",
    "/Masked gs 1 0 0 rg 0 0 100 50 re f",
    `<</Type/XObject/Subtype/Form/BBox[0 0 100 50]/Group<</S/Transparency/CS/DeviceGray>>/Resources<</Shading<</Ramp<</ShadingType 2${ramp}>>>>>>/Length 8>>stream\n/Ramp sh\nendstream`,
  );
  // The mask's strength equals the share of the width, and red lies on white. At 0.25, green and
  // blue keep 255 × 0.75 ≈ 191; at 0.75 they keep 255 × 0.25 ≈ 64. Red is 255 in both.
  expect(await coloursOf(file, 0.25, 0.75)).toEqual([
    [255, near(191), near(191)],
    [255, near(64), near(64)],
  ]);
});

test("says what is wrong with a file", { timeout: 60_000 }, async () => {
  await expect(pdfFirstPage(new TextEncoder().encode("%PDF-1.4 nothing"))).rejects.toThrow("Invalid PDF structure");
});
