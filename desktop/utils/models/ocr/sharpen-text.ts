import { openImage } from '../../system/images/open-image.js';

const LONGEST_SIDE = 3000;

/** Makes the text of a picture easier to recognise: upright, grey, rich in contrast, and small letters larger. */
export async function sharpenText(image: Buffer, limitInputPixels: number): Promise<Buffer> {
  const picture = await openImage(image, { failOn: 'none', limitInputPixels });
  const { width, height, autoOrient = { width, height } } = await picture.metadata();
  return picture
    .autoOrient()
    .greyscale()
    .normalise()
    .resize(chooseSize(autoOrient.width, autoOrient.height))
    .png()
    .toBuffer();
}

function chooseSize(width: number, height: number) {
  const longEdge = Math.max(width, height);
  if (longEdge * 2 <= LONGEST_SIDE) return { width: width * 2 };
  if (longEdge > LONGEST_SIDE) return { width: LONGEST_SIDE, height: LONGEST_SIDE, fit: 'inside' } as const;
  return {};
}
