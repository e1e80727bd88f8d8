import { type Request, Router, raw } from 'express';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { UNNAMED_DEVICE } from '../../utils/sync/phone/pairing.js';
import { SyncError } from '../../utils/sync/phone/sync-error.js';
import { deviceOf, requireBearer, requireSigned } from './device-guards.js';
import type { SyncRoutesOptions } from './index.js';
import { createPullMemory } from './pull-memory.js';
import { readPullOptions } from './pull-options.js';
import { sendAnswer } from './sync-answers.js';

const MAX_ENVELOPE_BYTES = 16 * 1024 * 1024;
/** Anybody in the network may send these, and each is held in memory until it is whole. */
const MAX_JSON_BYTES = 4 * 1024;

/** What phones do: pair, ask how things stand, take a snapshot, hand in what is new. */
export function createDeviceRoutes(options: SyncRoutesOptions, { isLan }: { isLan: boolean }) {
  const { syncEngine, recordChange } = options;
  const router = Router();
  const requireDevice = isLan ? requireSigned(syncEngine) : requireBearer(syncEngine);
  const answerOnce = createPullMemory();
  // As it came, since the signature covers every byte. On this computer's own API the body has been read before.
  const readJson = isLan ? [readBytes(MAX_JSON_BYTES)] : [];

  router.post('/sync/pair', ...readJson, async (req, res) => {
    const body = jsonBody(req);
    const [code, proof, deviceName] = [textOf(body.code), textOf(body.proof), textOf(body.deviceName)];
    if (!code || !proof) throw new SyncError(400, 'code and proof are required');
    const paired = await syncEngine.completePairing({ code, proof, deviceName });
    recordChange('sync', `Paired mobile device "${deviceName || UNNAMED_DEVICE}" (${paired.deviceId})`);
    sendAnswer(res, paired);
  });

  router.get('/sync/manifest', requireDevice, async (_req, res) => {
    sendAnswer(res, await syncEngine.manifestInfo(deviceOf(res).device));
  });

  router.get('/sync/changes', requireDevice, async (req, res) => {
    const { device, syncKey } = deviceOf(res);
    const build = () => syncEngine.buildDownEnvelope(device, syncKey, readPullOptions(req.query));
    const signature = isLan && req.get('X-Sync-Sig');
    const { envelope, cursor } = await (signature ? answerOnce(device.deviceId, signature, build) : build());
    res.set('X-Sync-Cursor', String(cursor));
    sendAnswer(res, envelope);
  });

  router.post('/sync/changes', readBytes(MAX_ENVELOPE_BYTES), requireDevice, async (req, res) => {
    const { device, syncKey } = deviceOf(res);
    if (!Buffer.isBuffer(req.body) || req.body.length === 0) {
      throw new SyncError(400, 'Expected a raw KBCS envelope body');
    }
    const result = await syncEngine.applyUpChangeset(device, syncKey, req.body);
    const { applied, cursor, conflicts, partial } = result;
    if (applied) {
      const surfaced = conflicts.length > 0 ? ` (${conflicts.length} conflict(s) surfaced)` : '';
      const unfinished = partial ? ' [partial — device will re-send]' : '';
      recordChange(
        'sync',
        `Applied mobile changeset #${cursor} from ${device.deviceId}${surfaced}${unfinished}`,
      );
    }
    sendAnswer(res, result);
  });

  router.post('/sync/ack', ...readJson, requireDevice, async (req, res) => {
    sendAnswer(res, await syncEngine.ack(deviceOf(res).device.deviceId, jsonBody(req).cursor));
  });

  return router;
}

/** Packed bodies are refused: a few bytes would become gigabytes before anybody is asked for a signature. */
function readBytes(limit: number) {
  return raw({ type: () => true, limit, inflate: false });
}

function jsonBody({ body }: Request): JsonRecord {
  if (!Buffer.isBuffer(body)) return recordOf(body);
  try {
    return body.length === 0 ? {} : recordOf(JSON.parse(body.toString()));
  } catch {
    throw new SyncError(400, 'Body is not valid JSON');
  }
}
