import { Router } from 'express';
import type {
  PairingOffer,
  PairingQrPayload,
  SendKeysAnswer,
  SyncDeviceList,
  SyncLanAnswer,
} from '#shared/application/mobile-sync.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { SyncError } from '../../utils/sync/phone/sync-error.js';
import type { SyncRoutesOptions } from './index.js';
import { drawQrCode } from './pairing-qr.js';

type AdminOptions = SyncRoutesOptions & Pick<RouteContext, 'lanController' | 'settingsManager'>;

/** What the user does on the desktop: pair and unpair phones, and decide what reaches them. */
export function createAdminRoutes(options: AdminOptions) {
  const { debugLog, syncEngine, lanController, settingsManager, recordChange } = options;
  const router = Router();

  router.post('/sync/pair/begin', async (_req, res) => {
    const start = syncEngine.beginPairing();
    const lan = await lanController.status();
    const { code, syncKey, profileId, expiresAt } = start;
    const qrPayload: PairingQrPayload = {
      v: 1,
      t: 'kbmo-pair',
      hosts: lan.addresses,
      port: lan.port,
      profileId,
      code,
      syncKey,
      expiresAt,
    };
    const qrDataUrl = await drawQrCode(JSON.stringify(qrPayload)).catch(() => {
      // All of it can be typed into the phone.
      debugLog('[sync] the pairing code could not be drawn');
      return null;
    });
    res.json({ ...start, qrPayload, qrDataUrl, lan } satisfies PairingOffer);
  });

  router.get('/sync/devices', async (_req, res) => {
    const devices = await syncEngine.listDevices();
    // One that cannot be read just now may be whole.
    const isStateDamaged = await syncEngine.isStateDamaged().catch(() => false);
    res.json({ devices, ...(isStateDamaged && { isStateDamaged }) } satisfies SyncDeviceList);
  });

  router.post('/sync/begin-anew', async (_req, res) => {
    await syncEngine.beginAnew();
    recordChange('sync', 'Mobile sync began anew');
    res.json({ success: true });
  });

  router.delete('/sync/devices/:deviceId', async (req, res) => {
    const { deviceId } = req.params;
    const revoked = await syncEngine.revokeDevice(deviceId);
    recordChange('sync', `Revoked mobile device ${deviceId}`);
    res.json(revoked);
  });

  router.get('/sync/lan', async (_req, res) => {
    res.json({ available: true, ...(await lanController.status()) } satisfies SyncLanAnswer);
  });

  router.post('/sync/lan', async (req, res) => {
    const isOn = readEnabled(req.body);
    const onOtherPort = req.body.onOtherPort === true;
    const status = await (isOn ? lanController.start({ onOtherPort }) : lanController.stop());
    recordChange('sync', `Mobile sync LAN listener ${isOn ? 'started' : 'stopped'}`);
    res.json({ available: true, ...status } satisfies SyncLanAnswer);
  });

  router.get('/sync/send-keys', (_req, res) => {
    const { mobileSyncSendKeys } = settingsManager.getSettings();
    res.json({ enabled: Boolean(mobileSyncSendKeys) } satisfies SendKeysAnswer);
  });

  router.post('/sync/send-keys', async (req, res) => {
    const isOn = readEnabled(req.body);
    const { mobileSyncSendKeys } = await settingsManager.saveSettings({ mobileSyncSendKeys: isOn });
    recordChange('sync', `Mobile key-sync ${isOn ? 'enabled' : 'disabled'}`);
    res.json({ enabled: Boolean(mobileSyncSendKeys) } satisfies SendKeysAnswer);
  });

  return router;
}

function readEnabled(body: unknown): boolean {
  const { enabled } = recordOf(body);
  if (typeof enabled !== 'boolean') throw new SyncError(400, 'enabled (boolean) is required');
  return enabled;
}
