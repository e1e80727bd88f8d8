// Gigabytes take seconds.
const { createHash } = require('node:crypto');
const { createReadStream } = require('node:fs');
const { parentPort, workerData } = require('node:worker_threads');

const hash = createHash('sha256');
// Read in pieces of 1 MiB, so the file need not fit in memory; the digest goes out once, as hex.
createReadStream(workerData.path, { highWaterMark: 1024 * 1024 })
  .on('data', (chunk) => hash.update(chunk))
  .on('end', () => parentPort.postMessage(hash.digest('hex')));
