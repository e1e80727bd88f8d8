import { join } from 'node:path';

/** Where tests find the application: as built for them, or without a build. */
export const applicationDir = process.env.BUILT_APPLICATION ?? join(import.meta.dirname, '..', '..');
