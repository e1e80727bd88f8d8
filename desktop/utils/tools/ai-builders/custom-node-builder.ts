/*
 * Sets up the builder with which a model writes custom nodes in a chat. `createCustomNodeBuilder`
 * gives its limits, its store of chats and `prepare`, which answers the system text and the tools
 * for a turn. The node's name in the chat's first line decides the folder, so the files of one
 * chat land side by side. The tool for the reference template depends on neither the chat nor the
 * data root, but searches around the running program.
 */
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { validatePathSegment } from '#base/paths/path-policy.js';
import { toCustomNodeId } from '#shared/graph/custom-nodes.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CustomNodeStore } from '../../canvas/custom-nodes/custom-node-store.js';
import { describeParameters, text } from '../catalogue/parameters.js';
import type { Builder } from './builder.js';
import { createBuilderChats } from './builder-chats.js';
import { CUSTOM_NODE_TASK, REFERENCE_TEMPLATE } from './custom-node-prompt.js';
import { offerBuiltInTools, readNewFile } from './written-file.js';

/** Writes kinds of nodes for the canvas. */
export function createCustomNodeBuilder(
  dataRoot: string,
  { getCustomNodesDir }: Pick<CustomNodeStore, 'getCustomNodesDir'>,
): Builder {
  async function prepare([first]: unknown[]) {
    const nodeId = toCustomNodeId(textOf(recordOf(recordOf(first).metadata).nodeName) || 'custom-node');

    // What this throws is told to the model, which can then call again with another name.
    async function writeNodeFile(args: JsonRecord) {
      const { filename, content } = readNewFile(args);
      // Models like to put a folder before the name; what is meant lies in the node's own.
      const name = basename(filename).replaceAll(/[^A-Za-z0-9._-]/g, '');
      // Has to come after the cleaning: dots are kept, so ".*." only becomes ".." there, and
      // `basename` leaves a plain ".." as it is. An ordinary "src/Node Component.tsx" ends up as
      // "NodeComponent.tsx".
      if (name === '..') throw new Error('Invalid filename - directory traversal detected');
      const valid = validatePathSegment(name);
      if (!valid.ok) throw new Error(`Invalid filename: ${valid.error.message}`);
      const path = join(await getCustomNodesDir(), nodeId, name);
      await writeFileAtomic(path, content);
      return { success: true, message: `File written successfully: ${name}`, path };
    }

    // The keys of `ownTools` must match the names in `tools`. `web-search` has no entry there
    // because it is not this builder's own.
    return {
      system: CUSTOM_NODE_TASK,
      tools: [
        {
          name: 'node-write-file',
          description:
            "Writes a file into the custom node's folder, in place of an older one of that name. Creates node.json and NodeComponent.tsx.",
          parameters: describeParameters(
            {
              filename: text('A plain name, such as "node.json" or "NodeComponent.tsx"'),
              content: text('The whole file'),
            },
            ['filename', 'content'],
          ),
        },
        {
          name: 'read-reference-template',
          description: `Reads the reference template ${REFERENCE_TEMPLATE}, a working node component that follows the right patterns.`,
          parameters: describeParameters({}),
        },
        ...offerBuiltInTools('web-search'),
      ],
      ownTools: { 'node-write-file': writeNodeFile, 'read-reference-template': readReferenceTemplate },
    };
  }

  // `nameField` must be the same here and in the chats, and `prepare` reads `nodeName` from the
  // line that the chats write under it.
  return {
    path: 'custom-node-builders',
    nameField: 'nodeName',
    chats: createBuilderChats({
      dataRoot,
      folderName: 'custom-node-builders',
      nameField: 'nodeName',
      unnamed: 'Untitled Custom Node',
    }),
    // A component is written whole, and half of one is of no use.
    maxOutputTokens: 16_384,
    maxCalls: 5,
    joinsMessages: true,
    codeLanguage: 'typescript',
    keepsUnanswered: true,
    missingKeyMessage: 'Anthropic API key required. Set it in Settings.',
    usage: { route: '/api/custom-nodes/builder', feature: 'custom-node-builder' },
    prepare,
  };
}

/** The application brings one along; a user may put another into the folder that it is started from. */
async function readReferenceTemplate() {
  // Without a script path this becomes ".", the working directory.
  const codeDir = dirname(process.argv[1] ?? '');
  // Electron adds `resourcesPath` to the process. Elsewhere the empty text makes `join` give a
  // relative path, which is looked up in the working directory once more.
  const resourcesDir = 'resourcesPath' in process ? String(process.resourcesPath) : '';
  const places = [process.cwd(), codeDir, resourcesDir, join(dirname(process.execPath), 'resources')];
  const candidates = places.map((place) => join(place, REFERENCE_TEMPLATE));
  const parents = ['..', '../..', '../../..', '../../../..'];
  // The application's own lies above its code, wherever it is started from.
  const above = [process.cwd(), codeDir].flatMap((start) =>
    parents.map((way) => resolve(start, way, REFERENCE_TEMPLATE)),
  );
  // The first hit wins among up to 4 + 2 * 4 = 12 places, so a template in the working directory
  // comes before the others.
  const path = [...candidates, ...above].find((candidate) => existsSync(candidate));
  // Answered rather than thrown, so the model gets it as the tool's result. The text lists the
  // four direct places, not the folders above them.
  if (!path) {
    return {
      success: false,
      error: `Reference template not found. Tried paths: ${candidates.join(', ')}`,
      message: `Template file ${REFERENCE_TEMPLATE} could not be located`,
    };
  }
  const content = await readFile(path, 'utf8');
  return { success: true, content, path, message: 'Reference template loaded successfully' };
}
