// Runs as text in a thread of its own: what goes wrong in the library's thread is thrown at whoever has started that,
// past every promise, and would end the application.
const { parentPort, workerData } = require('node:worker_threads');
const { createWorker, OEM } = require(workerData.libraryPath);

let hasStarted = false;

const options = {
  langPath: workerData.langPath,
  // Inflating the data takes less than 30 ms, and a cached copy that a crash cut short would not load.
  cacheMethod: 'none',
  logger() {},
  errorHandler(error) {
    // Nothing else tells of it.
    if (!hasStarted) throw new Error(String(error));
  },
};

createWorker('eng', OEM.LSTM_ONLY, options).then((engine) => {
  hasStarted = true;
  parentPort.on('message', async (image) => {
    try {
      const { data } = await engine.recognize(image);
      parentPort.postMessage({ text: data.text, confidence: data.confidence });
    } catch (error) {
      parentPort.postMessage({ error: String(error) });
    }
  });
  parentPort.postMessage({});
});
