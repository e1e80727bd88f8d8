import fs from 'node:fs';
import { open } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { vi } from 'vitest';

/** From now on, no file takes anything, until somebody makes room. */
export async function fillDisk(): Promise<() => void> {
  const fail = () => {
    throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
  };
  const file = await open(process.execPath);
  await file.close();
  vi.spyOn(fs, 'writeSync').mockImplementation(fail);
  for (const name of ['writeFile', 'appendFile'])
    vi.spyOn(Object.getPrototypeOf(file), name).mockImplementation(async () => fail());
  syncBuiltinESMExports();
  return () => {
    vi.restoreAllMocks();
    syncBuiltinESMExports();
  };
}
