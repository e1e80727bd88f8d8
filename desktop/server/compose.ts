import express, { type IRouter, Router } from 'express';
import type { BoundApiOriginAttempt } from '../security/bound-api-origin.js';
import { countAwaitedAnswers } from './awaited-answers.js';
import { startBackgroundWork } from './background-work.js';
import { type ActiveProfile, createStartContext } from './create-context.js';
import { findInterfaceDir, serveInterface, serveInterfaceFallback } from './interface-files.js';
import { choosePort, startListening } from './listen.js';
import { mountRoutes } from './mount-routes.js';
import { createProfileCheck } from './named-profile.js';
import { registerSetupEndpoints, registerStatusEndpoints, registerWindowEndpoints } from './own-endpoints.js';
import { installErrorStages, installRequestStages } from './pipeline.js';
import { serveTo } from './router-audience.js';
import type { ServerHost } from './server-host.js';
import { loadServiceModules, type ServiceLoaders } from './service-modules.js';
import { createServices } from './services.js';

export type CompositionOptions = {
  host: ServerHost;
  profile: ActiveProfile;
  originAttempt: BoundApiOriginAttempt;
  /** Modules to take in place of the features' own. */
  serviceLoaders?: Partial<ServiceLoaders>;
};

/**
 * Creates every service of the server, mounts every router and listens, in this order: a router finds all services in
 * the context, and no request meets a half-built server.
 */
export async function startRealEmbeddedServer(options: CompositionOptions): Promise<void> {
  const { host, profile, originAttempt, serviceLoaders } = options;
  const { isDev, applicationDir, shell, log } = host;
  const heldPort = await choosePort(host);
  const { port } = heldPort;
  const modules = await loadServiceModules(log.debugLog, serviceLoaders);
  const start = createStartContext(host, profile, port);
  const { context, memoryPipeline } = createServices(start, modules, applicationDir);

  // From here on in the order in which a request meets what is registered.
  const app = express();
  const offer = (register: (router: IRouter, own: typeof context) => void) => {
    const router = Router();
    register(router, context);
    app.use(serveTo('everybody', router));
  };
  app.use(shell.frontDoor);
  installRequestStages(app, {
    ...context,
    ...memoryPipeline,
    port,
    checkProfile: createProfileCheck(context),
  });
  app.use(countAwaitedAnswers(host.state));
  offer(registerStatusEndpoints);

  const interfaceDir = isDev ? null : findInterfaceDir(applicationDir);
  mountRoutes(app, context, {
    'setup-endpoints': () => offer(registerSetupEndpoints),
    'memory-pipeline': () => app.use('/api', serveTo('user', memoryPipeline.observabilityRouter)),
    interface() {
      if (!isDev) serveInterface(app, interfaceDir);
      offer(registerWindowEndpoints);
    },
  });
  if (host.settings.getSettings().mobileSyncEnabled) void context.lanController.start();

  if (interfaceDir) serveInterfaceFallback(app, interfaceDir);
  installErrorStages(app, context);

  // No window may ask before how they stand.
  await context.errands.endUnfinished().catch(() => log.debugLog('[server] unfinished work not looked at'));
  startListening({
    app,
    heldPort,
    host,
    originAttempt,
    onListening: () => startBackgroundWork(context, modules),
  });
  await modules.mcpServers.startMcpServer(host);
}
