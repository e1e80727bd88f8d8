/**
 * Lets AI programs outside of Kestrelbay read what the user keeps there, and write one thing: a journal of their
 * sessions. The program starts this file itself, so it is plain JavaScript that needs no build.
 */
import { connectToApplication } from '../mcp-bridge/application.js';
import { serveTools } from '../mcp-bridge/serve-tools.js';
import { createKnowledgeTools } from './knowledge-tools.js';
import { createLibraryTools } from './library-tools.js';

const application = connectToApplication({
  'x-kestrelbay-actor': 'external-ai',
  'x-kestrelbay-agent-source': 'external-mcp',
  // A header holds no other letters, and the call would fail.
  'x-kestrelbay-client-id': (process.env.KESTRELBAY_MCP_CLIENT_ID || 'unknown-client').replaceAll(
    /[^\x20-\xff]/g,
    '?',
  ),
});

await serveTools('kestrelbay-external', [
  ...createKnowledgeTools(application),
  ...createLibraryTools(application),
]);
