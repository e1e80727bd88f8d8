// Runs as text in a thread of its own, since decoding a photo takes seconds in which nothing else would be answered.
const { parentPort, workerData } = require('node:worker_threads');
const decode = require(workerData.decoderPath);

decode({ buffer: workerData.bytes }).then(({ width, height, data }) => {
  parentPort.postMessage({ width, height, data }, [data.buffer]);
});
