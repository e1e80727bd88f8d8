import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { createActivityRoutes } from './activity.js';
import { createExternalMcpRoute } from './external-mcp.js';
import { createPartnershipNudgeRoutes } from './partnership-nudge.js';

type AgentActivityContext = Pick<
  RouteContext,
  | 'activityLog'
  | 'desktopApp'
  | 'KESTRELBAY_ROOT'
  | 'resolvedPaths'
  | 'settingsManager'
  | 'activeProfileId'
  | 'clock'
>;

/** Shows the user what outside AIs do with their data, and helps to connect another one. */
export function createAgentActivityRoutes(context: AgentActivityContext) {
  return Router().use(
    createExternalMcpRoute(context),
    createActivityRoutes(context),
    createPartnershipNudgeRoutes(context),
  );
}
