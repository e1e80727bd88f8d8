/*
 * Creates MCP servers from a request, either remote ones reached by URL or ones started by a
 * command. Each route checks its input and builds a manifest with defaults, and both hand it to
 * `create`, which validates it, has the folder made and stores the environment values. Nothing is
 * started here, and the answer gives the state as discovery-only.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { Router } from 'express';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type McpServerManifest, validateManifest } from '../../utils/tools/mcp-servers/manifest.js';
import { getMcpServerEnvPath, saveServerEnv } from '../../utils/tools/mcp-servers/server-env.js';
import { createServerFolder } from '../../utils/tools/mcp-servers/server-folder.js';
import type { McpManagementContext } from './mcp-management-context.js';

/** New servers only lie there until the user enables them. */
export function createServerCreationRoutes({ KESTRELBAY_ROOT, encryptLocal }: McpManagementContext) {
  async function create(manifest: JsonRecord, env: JsonRecord = {}) {
    // Discovery passes over what is not valid, and the user would never see the new server.
    const validation = validateManifest(manifest);
    if (!validation.valid) throw new Refusal(400, validation.error);
    const { serverId, path } = await createServerFolder(
      KESTRELBAY_ROOT,
      manifest as McpServerManifest,
      async (id) => {
        // Without values no environment file is written, and a taken name is left for
        // createServerFolder to notice.
        if (Object.keys(env).length === 0) return;
        // That server of the same name finds its values in the same file.
        if (existsSync(join(KESTRELBAY_ROOT, 'mcp-servers', id, 'mcp.json'))) throw createTakenName(id);
        // Has to follow the check for a taken name, or the new values would land in the file of
        // the server that is already there.
        await saveServerEnv(getMcpServerEnvPath(KESTRELBAY_ROOT, id), env, encryptLocal);
      },
    );
    // A missing path means that no folder was made for this id, which is told to the user as a
    // taken name.
    if (!path) throw createTakenName(serverId);
    return { serverId, path, executionState: 'discovery-only' };
  }

  return Router()
    .post('/mcp-server-create-remote', async (req, res) => {
      const { version, description, auth, ...body } = recordOf(req.body);
      const name = textOf(body.name);
      const url = textOf(body.url);
      if (!name || !url) throw new Refusal(400, 'Name and URL are required');
      // Only an absolute URL parses, so a bare path or a plain word is refused here.
      if (!URL.canParse(url)) throw new Refusal(400, 'Invalid URL format');
      // The defaults are chosen with ||, so an empty version, description or auth counts as absent
      // as well: an empty auth becomes 'oauth'.
      const created = await create({
        name,
        version: version || '1.0.0',
        description: description || `Remote MCP server: ${name}`,
        transport: 'sse',
        url,
        auth: auth || 'oauth',
        apiCompatibility: '>=1.0.0',
        sandboxed: false,
      });
      res.json({ success: true, message: `Remote MCP server "${name}" created successfully`, ...created });
    })

    .post('/mcp-server-create-command', async (req, res) => {
      const { name, version, description, command, args, env } = readCommandServer(recordOf(req.body));
      // The environment values stay out of the manifest and go to `create` separately. The
      // manifest is sent back in the answer, which would otherwise repeat them.
      const manifest = {
        name,
        version: version || '1.0.0',
        description: description || `Command MCP server: ${name}`,
        transport: 'command',
        command,
        args,
        auth: 'none',
        apiCompatibility: '>=1.0.0',
        sandboxed: false,
      };
      const created = await create(manifest, env);
      const message = `Command MCP server "${name}" created successfully`;
      res.json({ success: true, message, manifest, ...created });
    });
}

function createTakenName(serverId: string): Refusal {
  return new Refusal(400, `Server "${serverId}" already exists`);
}

/**
 * The defaults stand in only for members that are left out: no args gives [], but args of null is
 * refused.
 */
function readCommandServer({ name, version, description, command, args = [], env = {} }: JsonRecord) {
  if (!textOf(name)) throw new Refusal(400, 'Name is required');
  if (!textOf(command)) {
    throw new Refusal(400, 'Command is required (e.g. "npx", "uvx", "python")');
  }
  // Has to come before the look at the entries, since a value that is no array may have no `every`
  // and would end in a TypeError instead of a clear refusal.
  if (!Array.isArray(args)) throw new Refusal(400, 'Args must be an array of strings');
  if (!args.every((argument) => typeof argument === 'string')) {
    throw new Refusal(400, 'All entries in args must be strings');
  }
  if (!isRecord(env)) throw new Refusal(400, 'Env must be an object of key/value pairs');
  return { name, version, description, command, args, env };
}
