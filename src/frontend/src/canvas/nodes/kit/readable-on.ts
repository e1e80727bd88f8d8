/** Black or white, whichever can be read better on a colour such as "#22c55e". */
export function readableOn(colour: string): 'black' | 'white' {
  const [red, green, blue] = [1, 3, 5].map((start) => {
    const channel = Number.parseInt(colour.slice(start, start + 2), 16) / 255;
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  // WCAG: white has the contrast 1.05 / (luminance + 0.05), black the inverse times 0.05.
  return 1.05 / (luminance + 0.05) >= 4.5 ? 'white' : 'black';
}
