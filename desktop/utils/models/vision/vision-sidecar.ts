/*
 * Joins the runtime and the server into one object. The server gets the runtime's lookup as a
 * function, so a program installed later is found at the next start without creating the sidecar
 * anew.
 */
import type { DebugLog } from '#base/debug-log.js';
import { createVisionRuntime, type RuntimeOptions } from './runtime/vision-runtime.js';
import { createVisionServer, type VisionServerOptions } from './vision-server.js';
import type { VisionSidecar } from './vision-sidecar-types.js';

export function createVisionSidecar(
  debugLog: DebugLog,
  options: RuntimeOptions & Omit<VisionServerOptions, 'serverBinaryPath'>,
): VisionSidecar {
  const runtime = createVisionRuntime(debugLog, options);
  const { serverBinaryPath } = runtime;
  return { ...runtime, ...createVisionServer(debugLog, { ...options, serverBinaryPath }) };
}
