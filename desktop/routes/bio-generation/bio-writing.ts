/*
 * Runs the two jobs that a model does on a bio: generating a draft and refining the one that is
 * there. Both go through one wrapper, which names the run after bio and job, lets its signal stop
 * the model calls and offers a place to keep a half-written text. A job reads the bio, builds its
 * prompts, waits for the model and then applies the text to the record as it is stored by that
 * time.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { GeneratedBio, HalfBio, RefinedBio } from '#shared/profile/bios.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import type { TellWords } from '../../utils/models/model-policy/write-text.js';
import { callChat } from '../../utils/profile/bios/ask-bio-model.js';
import { assembleContext } from '../../utils/profile/bios/bio-context.js';
import {
  generatorSystemPrompt,
  generatorUserPrompt,
  refinerSystemPrompt,
  refinerUserPrompt,
} from '../../utils/profile/bios/bio-prompts.js';
import {
  createRefinement,
  isSafeBioId,
  keepHalfBioDraft,
  replaceBioDraft,
} from '../../utils/profile/bios/bio-record.js';
import type { BioStore } from '../../utils/profile/bios/bio-store.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { BioRoutesContext } from './index.js';

/** While the model writes, the user may go on changing the bio: only the draft is taken from here. */
export function createBioWritingRoutes(services: BioRoutesContext, bios: BioStore) {
  const { clock = systemClock } = services;
  const router = Router();
  // A half text is put into the stored bio, and the answer reads the bio again, so the caller gets
  // it as it was saved, together with the problem.
  const writeKept = services.errands.keepHalves('bio', {
    async store(id: string, half) {
      await bios.changeBio(id, (stored) => keepHalfBioDraft(stored, half, clock.now()));
      return id;
    },
    answer: async (id, _half, problem): Promise<HalfBio> => ({ bio: await bios.readBio(id), problem }),
  });

  /** Every window finds the bio being written, and can stop that. */
  const writeBio = (
    way: 'generate' | 'refine',
    write: (
      id: string,
      body: unknown,
      services: BioRoutesContext,
      onText: TellWords | undefined,
    ) => Promise<object>,
  ) =>
    services.errands.route(
      ({ body }) => `bio/${requireId(body)}/${way}`,
      async ({ body }, run) => {
        // The same id is part of the run's name above, so generating and refining bio_a are two
        // runs: bio/bio_a/generate and bio/bio_a/refine.
        const id = requireId(body);
        // The callbacks below have to use the services that they are handed here. The outer ones
        // of the same name do not know the signal of this run.
        return writeKept(id, run, (onText) => write(id, body, withStop(services, run.signal), onText));
      },
      { endsWithPart: true },
    );

  router.post(
    '/bio/generate',
    writeBio('generate', async (id, _body, services, onText) => {
      const bio = await bios.readBio(id);
      const context = await assembleContext(bio.sources, services);
      // The last argument is the error for a reply without text. A failed call throws here, before
      // the store is changed, so the old draft stays.
      const draft = await callChat(
        services,
        {
          system: generatorSystemPrompt(bio),
          prompt: generatorUserPrompt(bio, context),
          feature: 'bio-generate',
          onText,
        },
        'The LLM returned no text. Try again, or switch your orchestrator model in Settings → API Providers if this keeps happening.',
      );
      // No base is given, so the draft is replaced even if it was edited meanwhile. The one that
      // was there goes into the history, unless it was empty.
      const written = await bios.changeBio(bio.id, (stored) => {
        replaceBioDraft(stored, { next: draft, instruction: 'Generate' }, clock.now());
      });
      return { bio: written, sourcesUsed: context.sourcesUsed } satisfies GeneratedBio;
    }),
  );

  router.post(
    '/bio/refine',
    writeBio('refine', async (id, body, services, onText) => {
      const instruction = textOf(recordOf(body).instruction).trim();
      // This and the check of the draft come before the model call, so a request that cannot
      // succeed costs nothing. A draft of blanks counts as none.
      if (!instruction) throw new Refusal(400, 'Instruction text required');
      const bio = await bios.readBio(id);
      if (!bio.draft.trim()) throw new Refusal(400, 'No draft to refine — generate one first');
      const draft = await callChat(
        services,
        {
          system: refinerSystemPrompt(bio),
          prompt: refinerUserPrompt(bio, instruction),
          feature: 'bio-refine',
          onText,
        },
        'The LLM returned no revised text. Try rephrasing the instruction, or switch your orchestrator model.',
      );
      // The exclamation mark is needed because the value is set inside the callback, which the
      // compiler does not follow. The callback has run by the time changeBio resolves.
      let historyEntry!: RefinedBio['historyEntry'];
      // `before` comes from the stored record and not from the bio read above. If the user edited
      // the draft while the model wrote, the history then holds what is really being replaced.
      const written = await bios.changeBio(id, (stored) => {
        historyEntry = createRefinement(
          { instruction, before: stored.draft.trim(), after: draft },
          clock.now(),
        );
        stored.refinementHistory.push(historyEntry);
        stored.draft = draft;
      });
      return { bio: written, historyEntry } satisfies RefinedBio;
    }),
  );

  return router;
}

/**
 * The writing routes get their id in the body and not in the path. It is checked when the run is
 * named and again when it starts.
 */
function requireId(body: unknown): string {
  const { id } = recordOf(body);
  if (!isSafeBioId(id)) throw new Refusal(400, 'Valid bio id required');
  return id;
}
