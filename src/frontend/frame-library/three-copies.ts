import { cp, mkdir } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';
import { RUNTIME } from '#desktop/config/glimmerwork-deck.js';
import { createLibraryFiles } from '#desktop/server/interface-files.js';

const { threeVersion, umdVersion } = RUNTIME;
const PACKAGES = fileURLToPath(new URL('../../../node_modules', import.meta.url));

/** What is copied as it is published, from a package into the folder that pages load libraries from. */
const COPIES = {
  'three-170/LICENSE': `three@${threeVersion}/LICENSE`,
  'three-170/build/three.module.js': `three@${threeVersion}/build/three.module.js`,
  'three-170/examples/jsm': `three@${threeVersion}/examples/jsm`,
  'three-159/LICENSE': `three-umd@${umdVersion}/LICENSE`,
  'three-159/build/three.min.js': `three-umd@${umdVersion}/three.min.js`,
};

/** Adds the releases of three.js that art made by models runs with. The application itself uses none of them. */
export function threeCopies(): Plugin {
  return {
    name: 'three-copies',
    applyToEnvironment: ({ name }) => name === 'client',
    async configureServer({ middlewares, config }) {
      const libraryDir = join(config.build.outDir, 'gw-lib');
      await copyThree(libraryDir);
      middlewares.use('/gw-lib', createLibraryFiles(libraryDir) as Parameters<typeof middlewares.use>[1]);
    },
    async writeBundle({ dir }) {
      if (dir) await copyThree(join(dir, 'gw-lib'));
    },
  };
}

async function copyThree(libraryDir: string): Promise<void> {
  for (const [from, to] of Object.entries(COPIES)) {
    const target = join(libraryDir, to);
    await mkdir(dirname(target), { recursive: true });
    await cp(join(PACKAGES, from), target, {
      recursive: true,
      // Pages without a network can load scripts, but not what these would fetch.
      filter: (path) => ['', '.js'].includes(extname(path)),
    });
  }
}
