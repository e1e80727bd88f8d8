/*
 * Answers GET requests about what Lumora and the other authors have noted, in six shapes ranging
 * from the full bundle to a small sphere picture. A request first resolves its profile through
 * findProfile, then reads that profile's files afresh, so nothing is held between requests and the
 * routes can be called in any order. The stats, timeline and sphere routes work on the flat list
 * from readItems, which joins self-notes and asides. The bundle and the chat context instead use
 * notes grouped by author.
 */
import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { Router } from 'express';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import {
  GENERA,
  type IdentityBrief,
  type IdentityBundle,
  type IdentityChatContext,
  type IdentityItem,
  type IdentitySphere,
  type IdentityStats,
  type IdentityTimeline,
  LUMORA,
} from '#shared/lumora/lumora-identity.js';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import {
  listIdentityItems,
  notesOf,
  openAsides,
  openLegacyKeystones,
  openSelfNotes,
} from '../../utils/assistant/lumora-identity/identity-notes.js';
import {
  readLumoraKeystones,
  readStoredKeystones,
} from '../../utils/assistant/lumora-identity/keystone-store.js';
import { createIdentityFiles } from '../../utils/models/chat/identity-files.js';
import type { ProfileFinder } from './identity-requests.js';

const DEFAULT_TIMELINE_LENGTH = 100;
/**
 * The order here is also the order of the keys in genera and genusCoverage.
 */
const AUTHORS = [...GENERA, LUMORA];

/** What the identity is made of, in the shapes that its readers need. */
export function createIdentityRoutes(findProfile: ProfileFinder) {
  const router = Router();

  router.get('/identity', async (req, res) => {
    const { profileRoot, profileId } = findProfile(req);
    const selfNotes = await openSelfNotes(profileRoot).read();
    // An author without notes returns an empty array, which flatMap drops, so genera has no key
    // for them. The first note counts as the latest, which relies on notesOf returning the newest
    // first.
    const genera = AUTHORS.flatMap((genus) => {
      const notes = notesOf(selfNotes, genus);
      const [latest] = notes;
      if (!latest) return [];
      const latestNote = latest.timestamp ?? null;
      return [
        [genus, { noteCount: notes.length, latestNote, latestContent: latest.content || null }] as const,
      ];
    });
    res.json({
      version: '2.0.0',
      profileId,
      assembledAt: new Date().toISOString(),
      selfNotes,
      asides: await openAsides(profileRoot).read(),
      keystones: await openLegacyKeystones(profileRoot).read(),
      genera: Object.fromEntries(genera),
    } satisfies IdentityBundle);
  });

  router.get('/identity/stats', async (req, res) => {
    const { profileRoot } = findProfile(req);
    const items = await readItems(profileRoot);
    const { approved, pending } = await readLumoraKeystones(profileRoot);
    // An item whose genus is not among AUTHORS is left out of these counts, yet its content still
    // adds to estimatedTokens, which is taken over all items.
    const notes = items.filter(
      ({ type, genus }) => type !== 'aside' && AUTHORS.some((name) => name === genus),
    );
    // The empty array removes notes without a time. Sorting compares text, which gives the order
    // in time as long as the timestamps share one ISO format.
    const times = notes.flatMap(({ timestamp }) => timestamp ?? []).sort();
    // Authors with no notes are filtered out of the record, so genusCount is the number of authors
    // who wrote something. Two notes by openai and none by Lumora give { openai: 2 }, a genusCount
    // of 1 and convergenceNotes of 0 through its fallback.
    const counts = AUTHORS.map((name) => [name, notes.filter(({ genus }) => genus === name).length] as const);
    const genusCoverage = Object.fromEntries(counts.filter(([, count]) => count > 0));
    res.json({
      genusCoverage,
      genusCount: Object.keys(genusCoverage).length,
      totalSelfNotes: notes.length,
      convergenceNotes: genusCoverage[LUMORA] ?? 0,
      asideCount: items.filter(({ type }) => type === 'aside').length,
      keystoneCount: approved.length + pending.length,
      oldestNote: times[0] ?? null,
      newestNote: times.at(-1) ?? null,
      estimatedTokens: estimateTokens(items.map(({ content }) => content).join('')),
    } satisfies IdentityStats);
  });

  router.get('/identity/timeline', async (req, res) => {
    const items = await readItems(findProfile(req).profileRoot);
    // A missing or unreadable timestamp parses to NaN and becomes minus infinity, which puts the
    // item last in the newest-first order.
    const timeOf = ({ timestamp }: IdentityItem) => Date.parse(timestamp ?? '') || Number.NEGATIVE_INFINITY;
    // Two without a time would differ by no number.
    items.sort((a, b) => (timeOf(a) === timeOf(b) ? 0 : timeOf(b) - timeOf(a)));
    // A missing limit is parsed from the text "undefined", gives NaN and so falls back to 100. "0"
    // and "-5" end at 100 too, while "20" gives 20. The total in the answer is counted before the
    // cut.
    const limit = Number.parseInt(String(req.query.limit), 10) || DEFAULT_TIMELINE_LENGTH;
    const count = limit > 0 ? limit : DEFAULT_TIMELINE_LENGTH;
    res.json({ total: items.length, items: items.slice(0, count) } satisfies IdentityTimeline);
  });

  router.get('/identity/brief', async (req, res) => {
    // Null stands for an absent file and is answered with both fields null. Otherwise the parsed
    // content goes out as it was stored.
    const text = await readIfPresent(join(findProfile(req).profileRoot, 'lumora-identity-brief.json'));
    const none: IdentityBrief = { brief: null, generatedAt: null };
    res.json(text === null ? none : parseJson(text));
  });

  router.get('/identity/chat-context', async (req, res) => {
    const { profileRoot } = findProfile(req);
    const files = createIdentityFiles({ memoryPath: join(profileRoot, 'memories') });
    const [latest] = notesOf(await openSelfNotes(profileRoot).read(), LUMORA);
    // A brief or keystones that cannot be read become empty, so the chat still gets the rest of
    // its context. The genera and the user's name have no such fallback.
    const identityBrief = await files.readBrief().catch(() => '');
    const lumoraKeystones = await files.readKeystones().catch(() => []);
    res.json({
      identityBrief,
      lumoraKeystones,
      latestConvergence: latest?.content ?? null,
      activeGenera: await files.readGenera(),
      userName: await files.readUserName(),
      tokenEstimate: estimateTokens([identityBrief, ...lumoraKeystones, latest?.content ?? ''].join('')),
    } satisfies IdentityChatContext);
  });

  router.get('/identity/sphere-data', async (req, res) => {
    const { profileRoot, profileId } = findProfile(req);
    const items = await readItems(profileRoot);
    // Pending keystones are not part of this count, whereas keystoneCount in the stats adds them.
    // The particles carry no note content either, just genus, type and time.
    const { approved } = await readStoredKeystones(profileRoot);
    res.json({
      particles: items.map(({ type, genus, timestamp }) => ({
        genus: type === 'aside' ? 'aside' : (genus ?? ''),
        type,
        timestamp,
      })),
      total: items.length,
      // The picture may be shared, and the id is often a person's name.
      seed: createHash('sha1').update(profileId).digest('hex').slice(0, 12),
      counts: {
        keystones: approved.length,
        tokens: estimateTokens(items.map(({ content }) => content).join('')),
      },
    } satisfies IdentitySphere);
  });

  return router;
}

async function readItems(profileRoot: string): Promise<IdentityItem[]> {
  return listIdentityItems(await openSelfNotes(profileRoot).read(), await openAsides(profileRoot).read());
}
