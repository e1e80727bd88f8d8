import { errorMessage } from '#shared/values/unknown-values.js';
import {
  ACQUISITION_CONFIG_ARGUMENT,
  ACQUISITION_PROGRESS_PREFIX,
  ACQUISITION_RESULT_PREFIX,
} from './acquisition-protocol.js';
import { type AcquisitionConfig, runEmbeddingAcquisition } from './embedding-acquisition.js';

// A process of its own, started by `acquireModelInIsolatedProcess`: the only place that may download the model.
try {
  await runEmbeddingAcquisition({
    ...readConfig(),
    onProgress: (percent) => process.stdout.write(`${ACQUISITION_PROGRESS_PREFIX}${percent}\n`),
  });
  finish({ ok: true });
} catch (error) {
  finish({ ok: false, error: errorMessage(error) });
}

function readConfig(): AcquisitionConfig {
  const argument = process.argv.find((value) => value.startsWith(ACQUISITION_CONFIG_ARGUMENT)) ?? '';
  const encoded = argument.slice(ACQUISITION_CONFIG_ARGUMENT.length);
  return JSON.parse(Buffer.from(encoded, 'base64url').toString());
}

function finish(result: { ok: boolean; error?: string }) {
  // Ends the process at once: a connection that is still open would keep it alive.
  process.stdout.write(`\n${ACQUISITION_RESULT_PREFIX}${JSON.stringify(result)}\n`, () =>
    process.exit(result.ok ? 0 : 1),
  );
}
