// Runs as text in a thread of its own, since a damaged file may keep the reader busy for ever.
const { createRequire } = require('node:module');
const { parentPort, workerData } = require('node:worker_threads');

// The reader knows none of Word's two signs for hyphens that show only at the end of a line, or never end one.
const filters = createRequire(workerData.readerPath)('./filters');
const { clean } = filters;
filters.clean = (text) => clean(text.replaceAll('\x1F', '').replaceAll('\x1E', '\u2011'));

// It leaves out what was deleted, but not what is hidden. So hidden letters are marked as deleted ones.
const { prototype: reader } = createRequire(workerData.readerPath)('./word-ole-extractor');
const { writeCharacterProperties } = reader;
const HIDDEN = Buffer.from([0x3c, 0x08, 1]);
const DELETED = Buffer.from([0x00, 0x08, 1]);
reader.writeCharacterProperties = function (document, table) {
  const start = document.readUInt32LE(0xfa);
  const count = (document.readUInt32LE(0xfe) - 4) / 8;
  for (let place = 0; place < count; place++) {
    const page = 512 * table.readUInt32LE(start + 4 * (count + 1 + place));
    const properties = document.subarray(page, page + 512);
    // Before them stand the places of the letters that they are about.
    const first = 5 * properties[511] + 4;
    for (
      let found = properties.indexOf(HIDDEN, first);
      found >= 0;
      found = properties.indexOf(HIDDEN, found + 3)
    )
      DELETED.copy(properties, found);
  }
  return writeCharacterProperties.call(this, document, table);
};

const WordExtractor = require(workerData.readerPath);

const AS_WRITTEN = { filterUnicode: false, includeHeadersAndFooters: false };

new WordExtractor().extract(Buffer.from(workerData.bytes)).then((document) => {
  const parts = [
    document.getBody(AS_WRITTEN),
    document.getTextboxes(AS_WRITTEN),
    document.getFootnotes(AS_WRITTEN),
    document.getEndnotes(AS_WRITTEN),
    document.getAnnotations(AS_WRITTEN).replace(/\S.*/g, '[Comment: $&]'),
  ].map((text) => text.replaceAll('\t\n', '\n').trim());
  parentPort.postMessage(parts.filter(Boolean).join('\n\n'));
});
