/*
 * Exports a profile's identity as one JSON bundle, reads such a bundle back in, and stores a
 * picture sent as base64. The export gathers self notes, asides, keystones and legacy keystones
 * one after another from their own stores and changes none of them. Import checks the bundle's
 * format before importIdentity gets to write to the profile.
 */
import { join } from 'node:path';
import { Router } from 'express';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { IdentityExport, IdentityImport } from '#shared/lumora/lumora-identity.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import {
  openAsides,
  openLegacyKeystones,
  openSelfNotes,
} from '../../utils/assistant/lumora-identity/identity-notes.js';
import { importIdentity, isIdentityBundle } from '../../utils/assistant/lumora-identity/import-identity.js';
import { isActive, readLumoraKeystones } from '../../utils/assistant/lumora-identity/keystone-store.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileFinder } from './identity-requests.js';

/**
 * 8,388,608 bytes, measured after decoding. Base64 takes four characters for three bytes, so a
 * picture at the limit arrives as about 11.2 million characters.
 */
const MAX_IMAGE_BYTES = 8 * 1024 * 1024;

/** What leaves the profile and comes into it: the identity as a bundle, and its picture for the phone. */
export function createTransferRoutes(findProfile: ProfileFinder) {
  const router = Router();

  router.get('/identity/export', async (req, res) => {
    const { profileRoot, profileId } = findProfile(req);
    const selfNotes = await openSelfNotes(profileRoot).read();
    const asides = await openAsides(profileRoot).read();
    const keystones = await readLumoraKeystones(profileRoot);
    // Serves only the counts; the bundle itself carries the approved keystones whether active or
    // not. With 10 approved and 7 active, the historical count is 3.
    const active = keystones.approved.filter(isActive);
    // Only the literal text "true" adds the header, which has a browser save the answer as a file.
    // The JSON is the same either way.
    if (req.query.download === 'true') {
      const name = `lumora-identity-${profileId}-${Date.now()}.json`;
      res.set('content-disposition', `attachment; filename="${name}"`);
    }
    res.json({
      format: 'lumora-identity-v3',
      version: '3.0.0',
      exportedAt: new Date().toISOString(),
      profileId,
      selfNotes,
      asides,
      lumoraKeystones: { kind: 'lumora', ...keystones },
      includes: {
        workingSelfNotes: true,
        asides: true,
        lumoraKeystones: true,
        archivedSelfNotes: false,
        revisionLog: false,
        journal: false,
      },
      counts: {
        selfNotes: Object.values(selfNotes).reduce<number>((sum, notes) => sum + listOf(notes).length, 0),
        asides: asides.length,
        activeLumoraKeystones: active.length,
        historicalLumoraKeystones: keystones.approved.length - active.length,
        pendingLumoraKeystones: keystones.pending.length,
        deniedLumoraKeystones: keystones.denied.length,
      },
      legacyKeystones: await openLegacyKeystones(profileRoot).read(),
    } satisfies IdentityExport);
  });

  router.post('/identity/import', async (req, res) => {
    const { profileRoot } = findProfile(req, 'body');
    const { bundle } = recordOf(req.body);
    if (!isIdentityBundle(bundle)) {
      throw new Refusal(
        400,
        'Invalid import bundle. Expected format: lumora-identity-v3 (or legacy lumora-identity-v2)',
      );
    }
    const imported = await importIdentity(profileRoot, bundle);
    res.json({ success: true, format: bundle.format, imported } satisfies IdentityImport);
  });

  router.post('/identity/galaxy-glb', async (req, res) => {
    const { profileRoot } = findProfile(req, 'query', 'profile not found');
    const encoded = textOf(recordOf(req.body).glbB64);
    if (!encoded) throw new Refusal(400, 'glbB64 required');
    // Buffer.from does not throw on malformed base64 but skips what it cannot read, so text
    // without usable characters shows up as an empty buffer in the next check.
    const image = Buffer.from(encoded, 'base64');
    if (image.length === 0 || image.length > MAX_IMAGE_BYTES) throw new Refusal(400, 'bad glb size');
    // The name is fixed, so a new picture replaces the previous one, and the atomic write keeps a
    // reader from meeting half a file.
    await writeFileAtomic(join(profileRoot, 'lumora-galaxy.glb'), image);
    res.json({ ok: true, bytes: image.length });
  });

  return router;
}
