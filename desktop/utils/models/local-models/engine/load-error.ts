/*
 * Joins the caught error and the reason from the native log into one message for a failed load,
 * and records whether that reason speaks of something unsupported.
 */
import { errorMessage } from '#shared/values/unknown-values.js';

const UNSUPPORTED = /unknown model architecture|unsupported|not supported/i;

const UPDATE_HINT =
  ' This model needs a newer inference runtime than this version of Kestrelbay bundles — a future update may add support. The file itself is fine.';

/** A model could not be loaded, and llama.cpp has said why. */
export class LocalModelLoadError extends Error {
  readonly unsupportedArchitecture: boolean;

  constructor(
    cause: unknown,
    readonly nativeReason: string,
  ) {
    // Tested on the native reason alone; the wording of `cause` has no say.
    const isUnsupported = UNSUPPORTED.test(nativeReason);
    super(`${errorMessage(cause)}: ${nativeReason}.${isUnsupported ? UPDATE_HINT : ''}`, { cause });
    this.unsupportedArchitecture = isUnsupported;
  }
}
