import { encode } from 'uqr';

const WIDTH = 320;

/** A picture of the text for the phone's camera, as a data URL. */
export async function drawQrCode(text: string): Promise<string> {
  // A start would take longer with it, and hardly any needs it.
  const { default: sharp } = await import('sharp');
  const { size, data } = encode(text, { ecc: 'M', boostEcc: false, border: 1 });
  const pixels = Buffer.from(data.flat().map((isDark) => (isDark ? 0 : 255)));
  const picture = await sharp(pixels, { raw: { width: size, height: size, channels: 1 } })
    // Cameras need hard edges.
    .resize(WIDTH, WIDTH, { kernel: 'nearest' })
    .png()
    .toBuffer();
  return `data:image/png;base64,${picture.toString('base64')}`;
}
