import { Router } from 'express';
import { systemClock } from '../../../src/backend/base/clock/clock.js';
import type { GeneratedBio, RefinedBio } from '../../../src/shared/bios.js';
import { recordOf, textOf } from '../../../src/shared/unknown-values.js';
import { callChat } from '../../utils/profile/bios/ask-bio-model.js';
import { assembleContext } from '../../utils/profile/bios/bio-context.js';
import {
  generatorSystemPrompt,
  generatorUserPrompt,
  refinerSystemPrompt,
  refinerUserPrompt,
} from '../../utils/profile/bios/bio-prompts.js';
import { createRefinement, isSafeBioId, replaceBioDraft } from '../../utils/profile/bios/bio-record.js';
import type { BioStore } from '../../utils/profile/bios/bio-store.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { BioRoutesContext } from './index.js';

/** While the model writes, the user may go on changing the bio: only the draft is taken from here. */
export function createBioWritingRoutes(services: BioRoutesContext, bios: BioStore) {
  const { activeProfileId, clock = systemClock } = services;
  const router = Router();

  router.post('/bio/generate', async (req, res) => {
    const bio = await bios.readBio(requireId(req.body));
    const context = await assembleContext(bio.sources, activeProfileId);
    const draft = await callChat(
      services,
      {
        system: generatorSystemPrompt(bio),
        prompt: generatorUserPrompt(bio, context),
        feature: 'bio-generate',
      },
      'The LLM returned no text. Try again, or switch your orchestrator model in Settings → API Providers if this keeps happening.',
    );
    const written = await bios.changeBio(bio.id, (stored) => {
      replaceBioDraft(stored, { next: draft, instruction: 'Generate' }, clock.now());
    });
    res.json({ bio: written, sourcesUsed: context.sourcesUsed } satisfies GeneratedBio);
  });

  router.post('/bio/refine', async (req, res) => {
    const id = requireId(req.body);
    const instruction = textOf(recordOf(req.body).instruction).trim();
    if (!instruction) throw new Refusal(400, 'Instruction text required');
    const bio = await bios.readBio(id);
    if (!bio.draft.trim()) throw new Refusal(400, 'No draft to refine — generate one first');
    const draft = await callChat(
      services,
      {
        system: refinerSystemPrompt(bio),
        prompt: refinerUserPrompt(bio, instruction),
        feature: 'bio-refine',
      },
      'The LLM returned no revised text. Try rephrasing the instruction, or switch your orchestrator model.',
    );
    let historyEntry!: RefinedBio['historyEntry'];
    const written = await bios.changeBio(id, (stored) => {
      historyEntry = createRefinement(
        { instruction, before: stored.draft.trim(), after: draft },
        clock.now(),
      );
      stored.refinementHistory.push(historyEntry);
      stored.draft = draft;
    });
    res.json({ bio: written, historyEntry } satisfies RefinedBio);
  });

  return router;
}

function requireId(body: unknown): string {
  const { id } = recordOf(body);
  if (!isSafeBioId(id)) throw new Refusal(400, 'Valid bio id required');
  return id;
}
