/*
 * Renders a line with the context size in tokens and in pages of a chat, and below it a hint on
 * freeing memory when the size calls for a warning. The hint depends on whether the status names a
 * GPU.
 */
import type { LocalModelStatus } from '#shared/models/local-models.js';
import { countPages, needsContextWarning } from './local-model-facts.js';

/** How much text the loaded model can take in at once. */
export function ContextWindow({ status }: { status: LocalModelStatus }) {
  const { contextSize, trainContextSize, contextSizeMeasuredAt } = status;
  // Without a measured number nothing is shown, while a size of 0 still is.
  if (typeof contextSize !== 'number') return null;
  const isEstimate = contextSizeMeasuredAt === 'load';
  const pages = countPages(contextSize);
  const isSmall = needsContextWarning(status);
  // With 8192 of 131072 measured at load, an English locale reads "~8,192 tokens of 131,072 the
  // model was trained for (estimate until the first message)".
  return (
    <>
      <p className="text-ink-faint text-sm">
        Context window:{' '}
        <span className={isSmall ? 'text-sun' : 'text-ink-soft'}>
          {isEstimate && '~'}
          {contextSize.toLocaleString()} tokens
        </span>
        {Boolean(trainContextSize) && ` of ${trainContextSize?.toLocaleString()} the model was trained for`}
        {isEstimate && ' (estimate until the first message)'}, about {pages.toLocaleString()}{' '}
        {pages === 1 ? 'page' : 'pages'} of a chat
      </p>
      {isSmall && (
        <p className="text-sm text-sun">
          {status.gpu
            ? 'Free VRAM is limiting this heavily. Unload other models, close GPU-heavy apps, or pick a smaller quantisation to get a larger window.'
            : 'Free memory is limiting this heavily. Close other programs, or pick a smaller model to get a larger window.'}
        </p>
      )}
    </>
  );
}
