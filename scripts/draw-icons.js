import { readFileSync, writeFileSync } from 'node:fs';
import sharp from 'sharp';

// Run it after a change of the drawings: node scripts/draw-icons.js

const ICO_SIZES = [16, 24, 32, 48, 64, 256];

const ASSETS = new URL('../desktop/assets/', import.meta.url);

const icon = readFileSync(new URL('icon.svg', ASSETS));
const tray = readFileSync(new URL('trayTemplate.svg', ASSETS));

write('icon.png', await draw(icon, 512));
write('icon.ico', packIco(await Promise.all(ICO_SIZES.map((size) => draw(icon, size)))));
write('trayTemplate.png', await draw(tray, 16));
write('trayTemplate@2x.png', await draw(tray, 32));

function draw(svg, size) {
  return sharp(svg, { density: 288 }).resize(size, size).png({ compressionLevel: 9 }).toBuffer();
}

/** An ICO file is a list of sizes and places, followed by the pictures; PNGs are allowed as they are. */
function packIco(pictures) {
  const header = Buffer.alloc(6 + 16 * pictures.length);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(pictures.length, 4);
  let offset = header.length;
  for (const [index, picture] of pictures.entries()) {
    const entry = 6 + 16 * index;
    // A zero stands for 256.
    header.writeUInt8(ICO_SIZES[index] % 256, entry);
    header.writeUInt8(ICO_SIZES[index] % 256, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(picture.length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += picture.length;
  }
  return Buffer.concat([header, ...pictures]);
}

function write(name, content) {
  writeFileSync(new URL(name, ASSETS), content);
}
