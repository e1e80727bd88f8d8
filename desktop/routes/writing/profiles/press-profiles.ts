/*
 * Serves the list, create, patch and delete routes for press profiles. Each handler opens the
 * writing store from the context and reads it or changes it through `pressProfiles.update`, whose
 * callback mutates the array it is given. Input from a request passes the small readers at the
 * bottom, which trim and cut it, before `hydratePressProfile` shapes the record. A `Refusal`
 * thrown on the way, even inside an update callback, carries the status for the answer.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { randomLetters } from '#shared/values/random-id.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import type { PressProfile } from '#shared/writing/writing.js';
import type { PressProfileAnswer, PressProfileList } from '#shared/writing/writing-requests.js';
import { toGivenText } from '../../../utils/system/http/given-text.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import { hydratePressProfile } from '../../../utils/writing/pieces/hydrate-records.js';
import { openWriting, type WritingContext } from '../writing-context.js';

const MAX_LABEL_LENGTH = 120;
const MAX_BOILERPLATE_LENGTH = 5000;

export function createPressProfileRoutes(context: WritingContext) {
  const router = Router();

  router.get(
    '/content/press-profiles',
    onFailure({ error: 'Failed to list press profiles' }),
    async (_req, res) => {
      const stored = await openWriting(context).pressProfiles.read();
      // The sort works on the new array that `map` returns, so listing leaves the order of the
      // stored records alone.
      const profiles = stored
        .map((profile) => hydratePressProfile(profile))
        .sort((a, b) => a.label.localeCompare(b.label));
      res.json({ profiles } satisfies PressProfileList);
    },
  );

  router.post(
    '/content/press-profiles',
    onFailure({ error: 'Failed to create press profile' }),
    async (req, res) => {
      const { pressProfiles } = openWriting(context);
      const { label, boilerplate, organization, mediaContact } = recordOf(req.body);
      const profile = hydratePressProfile({
        id: `pp_${randomLetters(8)}_${Date.now().toString(36)}`,
        label: readLabel(label),
        boilerplate: readBoilerplate(boilerplate),
        organization,
        mediaContact,
      });
      // Tested on the finished label, after trimming, so "   " counts as missing. It comes before
      // the update, so a refused profile is never pushed.
      if (!profile.label) throw new Refusal(400, 'Label is required (e.g. the organization name)');
      await pressProfiles.update((profiles) => profiles.push(profile));
      res.json({ profile } satisfies PressProfileAnswer);
    },
  );

  router.patch(
    '/content/press-profiles/:id',
    onFailure({ error: 'Failed to update press profile' }),
    async (req, res) => {
      const { pressProfiles } = openWriting(context);
      const id = requireProfileId(req.params.id);
      const profile = await pressProfiles.update((profiles) => {
        // The lookup belongs inside the callback: the index is valid only for the very array that
        // the next lines change. An unknown id throws here, before anything is replaced.
        const index = findIndex(profiles, id);
        // Hydrating the stored record first matters, because `readFields` accepts only field names
        // that the stored object already has.
        const changed = changeProfile(hydratePressProfile(profiles[index]), recordOf(req.body));
        profiles[index] = changed;
        return changed;
      });
      res.json({ profile } satisfies PressProfileAnswer);
    },
  );

  router.delete(
    '/content/press-profiles/:id',
    onFailure({ error: 'Failed to delete press profile' }),
    async (req, res) => {
      const { pressProfiles } = openWriting(context);
      const id = requireProfileId(req.params.id);
      await pressProfiles.update((profiles) => profiles.splice(findIndex(profiles, id), 1));
      res.json({ success: true });
    },
  );

  return router;
}

/** Only what is given changes, down to single fields. */
function changeProfile(profile: PressProfile, changes: JsonRecord): PressProfile {
  const { label, boilerplate, organization, mediaContact } = changes;
  // Label and boilerplate treat empty text differently. A label " " trims to "" and falls back to
  // the stored one, since a profile must have a label, while a boilerplate of "" does clear the
  // old text. A value that is no string leaves either of them unchanged.
  return hydratePressProfile({
    ...profile,
    label: (typeof label === 'string' && readLabel(label)) || profile.label,
    boilerplate: typeof boilerplate === 'string' ? readBoilerplate(boilerplate) : profile.boilerplate,
    organization: { ...profile.organization, ...readFields(profile.organization, organization) },
    mediaContact: { ...profile.mediaContact, ...readFields(profile.mediaContact, mediaContact) },
    updatedAt: new Date().toISOString(),
  });
}

/**
 * Reduces the given object to the names that `stored` has and turns their values into text. With
 * `{ name: 'Jo', phone: '1' }` stored, `{ phone: null, other: 'x' }` gives `{ phone: '' }`: the
 * unknown name is dropped, the null clears the phone, and the name is absent, so the spread in
 * `changeProfile` keeps it.
 */
function readFields(stored: object, value: unknown): JsonRecord {
  const given = Object.entries(recordOf(value)).filter(([name]) => Object.hasOwn(stored, name));
  return Object.fromEntries(given.map(([name, field]) => [name, toGivenText(field || '')]));
}

function readLabel(value: unknown): string {
  // Trimmed twice: before the cut so that leading blanks do not use up the 120, and after it
  // because the cut may end on a blank.
  return cutText(toGivenText(value || '').trim(), MAX_LABEL_LENGTH).trim();
}

function readBoilerplate(value: unknown): string {
  return cutText(toGivenText(value || ''), MAX_BOILERPLATE_LENGTH);
}

function requireProfileId(id: string): string {
  // Has to accept what the create route generates: "pp_", random letters, an underscore and the
  // time in base 36.
  if (!/^pp_[\w-]{4,80}$/.test(id)) throw new Refusal(400, 'Invalid press profile id');
  return id;
}

function findIndex(profiles: JsonRecord[], id: string): number {
  const index = profiles.findIndex((profile) => profile.id === id);
  // Callers use the result unchecked. A -1 passed on to `splice(-1, 1)` would remove the last
  // profile instead of none.
  if (index < 0) throw new Refusal(404, 'Press profile not found');
  return index;
}
