/*
 * Answers GET /wfp/profile in one of two shapes. JSON, the default, is the export with its
 * keystones, normalized and sent as it is; another format comes back as text in a small envelope.
 * Only the micro_prompt text gets the approved declarations, read at request time, and a freshness
 * note.
 */
import { Router } from 'express';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { renderCurrentDeclarations } from '../../utils/agents/wfp/keystones.js';
import { microWithFreshness, normalizeProfile, SCHEMA_VERSION } from '../../utils/agents/wfp/profile.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import type { OwnAnswers } from './own-answers.js';

export function createWfpProfileRoute({ exportProfile, readApprovedKeystones }: OwnAnswers) {
  return Router().get(
    '/wfp/profile',
    onFailure({ status: 502, error: 'wfp profile unavailable:' }),
    async (req, res) => {
      const format = textOf(req.query.format).toLowerCase() || 'json';
      if (format === 'json') {
        res.json(normalizeProfile(await exportProfile({ format, includeKeystones: true })));
        return;
      }
      const exported = await exportProfile({ format });
      const text = textOf(exported.content);
      // The declarations are joined on first, so that the freshness note stands at the very end.
      const content =
        format === 'micro_prompt'
          ? microWithFreshness(
              await withDeclarations(text),
              exported.generated_at || recordOf(exported.meta).generated_at,
            )
          : text;
      res.json({ schema_version: SCHEMA_VERSION, format, content });
    },
  );

  /** The short text was written once; the user may have given new rules since. */
  async function withDeclarations(text: string): Promise<string> {
    const approved = await readApprovedKeystones();
    // Blank text gets no declarations, so that rules never stand there alone as if they were a
    // profile.
    const declarations = text.trim() ? renderCurrentDeclarations(approved) : '';
    return declarations ? `${text.trim()}\n\n${declarations}` : text;
  }
}
