/*
 * Serves bios as JSON records: listing, reading, creating, changing, bringing back and deleting
 * them in the store that is passed in. An id from the URL is checked before it reaches the store.
 * Changes are made by a callback on the stored record, so that what a request does not mention
 * keeps its value.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { type BioList, type BioRecord, normalizeTargetWords } from '#shared/profile/bios.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import {
  cutTitle,
  defaultBio,
  defaultSources,
  isSafeBioId,
  parseBio,
  readPerspective,
  readPreset,
  replaceBioDraft,
} from '../../utils/profile/bios/bio-record.js';
import type { BioStore } from '../../utils/profile/bios/bio-store.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { BioRoutesContext } from './index.js';

export function createBioRecordRoutes({ clock = systemClock }: BioRoutesContext, bios: BioStore) {
  const router = Router();

  // Has to stand before '/bio/:id', because Express takes the first route that fits and would read
  // 'list' as an id.
  router.get('/bio/list', onFailure({ error: 'Failed to list bios' }), async (_req, res) => {
    res.json({ bios: await bios.listBios() } satisfies BioList);
  });

  router.get('/bio/:id', async (req, res) => {
    res.json((await bios.readBio(requireBioId(req.params.id))) satisfies BioRecord);
  });

  router.post('/bio', onFailure({ error: 'Failed to create bio' }), async (req, res) => {
    const { preset, perspective, title } = recordOf(req.body);
    const bio = { ...defaultBio(preset, perspective, clock.now()), title: cutTitle(textOf(title)) };
    res.status(201).json((await bios.addBio(bio)) satisfies BioRecord);
  });

  router.patch('/bio/:id', onFailure({ error: 'Failed to save bio' }), async (req, res) => {
    const body = recordOf(req.body);
    const changed = await bios.changeBio(requireBioId(req.params.id), (bio) =>
      applyChanges(bio, body, clock.now()),
    );
    res.json(changed satisfies BioRecord);
  });

  /** Brings a deleted bio back, with all that it had. */
  router.put('/bio/:id', onFailure({ error: 'Failed to bring the bio back' }), async (req, res) => {
    const id = requireBioId(req.params.id);
    // An id that is in the list gets a 409, so that bringing a bio back does not overwrite it.
    if ((await bios.listBios()).some((bio) => bio.id === id))
      throw new Refusal(409, 'The bio is there already');
    // The id is spread last, so the one in the path wins over one in the body.
    res.json((await bios.addBio(parseBio({ ...recordOf(req.body), id }))) satisfies BioRecord);
  });

  router.delete('/bio/:id', onFailure({ error: 'Failed to delete bio' }), async (req, res) => {
    await bios.deleteBio(requireBioId(req.params.id));
    res.json({ success: true });
  });

  return router;
}

/**
 * Throws before the store is called, and narrows the type for the callers. The export routes use
 * it as well.
 */
export function requireBioId(id: unknown): string {
  if (!isSafeBioId(id)) throw new Refusal(400, 'Invalid bio id');
  return id;
}

/** What makes no sense stays as it was. */
function applyChanges(bio: BioRecord, body: JsonRecord, nowMs: number): void {
  // Only these fields are taken from the body. An id or a refinement history in it has no effect.
  const { title, draft, draftBase, directive, preset, perspective, sources } = body;
  if (typeof title === 'string') bio.title = cutTitle(title);
  if (typeof draft === 'string') {
    const base = typeof draftBase === 'string' ? draftBase : undefined;
    // The base tells which draft the caller started from. A save whose base no longer fits is
    // refused with 409; one without a base is accepted.
    replaceBioDraft(bio, { next: draft, base, instruction: 'Another draft' }, nowMs);
  }
  if (typeof directive === 'string') bio.directive = directive;
  bio.preset = readPreset(preset) ?? bio.preset;
  bio.perspective = readPerspective(perspective) ?? bio.perspective;
  // Later spreads win: the request over the record, the record over the defaults. Sending one
  // source leaves the others alone, and a source that an old record lacks gets its default.
  if (isRecord(sources)) bio.sources = { ...defaultSources(), ...bio.sources, ...sources };
  // Asks whether the key is there, not what type it has: null clears the length, while leaving the
  // key out keeps it.
  if ('targetWords' in body) bio.targetWords = normalizeTargetWords(body.targetWords);
}
