import { join } from 'node:path';
import { Router } from 'express';
import { createJsonFile } from '#base/files/json-file.js';
import type { InterfaceStorage } from '#shared/application/interface-storage.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileRoutesContext } from './profile-routes-context.js';

/**
 * What the interface keeps in the browser's storage, such as unsent texts and the places of its bars. The browser keeps
 * it for one port and for all profiles together; here it lies with the profile.
 */
export function createInterfaceStorageRoutes({ getProfileDir }: Pick<ProfileRoutesContext, 'getProfileDir'>) {
  const openFile = () =>
    createJsonFile<InterfaceStorage['values']>({
      path: join(getProfileDir(), 'interface-storage.json'),
      parse(value) {
        if (!isRecord(value)) throw new Error('Not a storage');
        return keepTexts(value);
      },
      empty: () => ({}),
    });

  return Router()
    .get('/interface-storage', async (_req, res) => {
      res.json({ values: await openFile().read() } satisfies InterfaceStorage);
    })

    .post('/interface-storage', async (req, res) => {
      const changes: unknown = req.body?.values;
      const isChange = (value: unknown) => typeof value === 'string' || value === null;
      if (!isRecord(changes) || !Object.values(changes).every(isChange)) {
        throw new Refusal(400, 'values must hold texts, or null for what is taken away');
      }
      await openFile().update((values) => keepTexts({ ...values, ...changes }));
      res.json({ success: true });
    });
}

function keepTexts(values: JsonRecord): Record<string, string> {
  const texts = Object.entries(values).filter(
    (entry): entry is [string, string] => typeof entry[1] === 'string',
  );
  return Object.fromEntries(texts);
}
