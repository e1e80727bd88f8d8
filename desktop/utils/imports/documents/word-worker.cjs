// Runs as text in a thread of its own, since a damaged file may keep the reader busy for ever.
const { createRequire } = require('node:module');
const { parentPort, workerData } = require('node:worker_threads');

// The reader knows none of Word's two signs for hyphens that show only at the end of a line, or never end one.
const filters = createRequire(workerData.readerPath)('./filters');
const { clean } = filters;
filters.clean = (text) => clean(text.replaceAll('\x1F', '').replaceAll('\x1E', '\u2011'));

const WordExtractor = require(workerData.readerPath);

const AS_WRITTEN = { filterUnicode: false, includeHeadersAndFooters: false };

new WordExtractor().extract(Buffer.from(workerData.bytes)).then((document) => {
  const parts = [
    document.getBody(AS_WRITTEN),
    document.getTextboxes(AS_WRITTEN),
    document.getFootnotes(AS_WRITTEN),
    document.getEndnotes(AS_WRITTEN),
  ].map((text) => text.replaceAll('\t\n', '\n').trim());
  parentPort.postMessage(parts.filter(Boolean).join('\n\n'));
});
