import { join } from 'node:path';
import express, { type RequestHandler } from 'express';
import type { BoundApiOriginAttempt } from '../security/bound-api-origin.js';
import { createActivityLog } from '../utils/activity-log/activity-log.js';
import { startBackgroundWork } from './background-work.js';
import { type ActiveProfile, createRouteContext } from './create-context.js';
import { findInterfaceDir, serveInterface, serveInterfaceFallback } from './interface-files.js';
import { choosePort, startListening } from './listen.js';
import { createLocalModelServices } from './local-model-services.js';
import { loadRouteFactories, mountRoutes } from './mount-routes.js';
import { registerSetupEndpoints, registerStatusEndpoints, registerWindowEndpoints } from './own-endpoints.js';
import { installErrorStages, installRequestStages } from './pipeline.js';
import type { ServerHost } from './server-host.js';
import { loadServiceModules, type ServiceLoaders } from './service-modules.js';
import {
  createImageReader,
  createNotebook,
  createPhoneSync,
  createToolExecutor,
  openLedgers,
  openStores,
  openToolCatalogue,
  startMemoryPipeline,
} from './services.js';

export type CompositionOptions = {
  host: ServerHost;
  profile: ActiveProfile;
  originAttempt: BoundApiOriginAttempt;
  /** Modules to take in place of the features' own. */
  serviceLoaders?: ServiceLoaders;
};

/**
 * Creates every service of the server, mounts every router and listens, in this order: a service stands before the
 * first router that takes it, and no request meets a half-built server.
 */
export async function startRealEmbeddedServer(options: CompositionOptions): Promise<void> {
  const { host, profile, originAttempt, serviceLoaders } = options;
  const { isDev, applicationDir, shell, log } = host;
  const port = await choosePort(host.state);
  const [factories, modules] = await Promise.all([
    loadRouteFactories(),
    loadServiceModules(log.debugLog, serviceLoaders),
  ]);
  const context = createRouteContext(host, profile, port);
  const app = express();
  const mount = (first: number, last = first) => mountRoutes(app, factories, context, [first, last]);

  let injectMemoryContext: RequestHandler | undefined;
  context.activityLog = createActivityLog(context);
  app.use(shell.frontDoor);
  installRequestStages(app, { ...context, port, getMemoryInjector: () => injectMemoryContext });

  openStores(context, modules);
  openToolCatalogue(context, modules);
  registerStatusEndpoints(app, context);
  mount(1);
  registerSetupEndpoints(app, context);
  mount(2, 4);

  Object.assign(context, createLocalModelServices(context, modules, applicationDir));
  mount(5, 7);

  openLedgers(context);
  mount(8, 9);

  const memoryPipeline = startMemoryPipeline(context, modules);
  if (memoryPipeline) {
    injectMemoryContext = memoryPipeline.injectMemoryContext;
    app.use('/api', memoryPipeline.observabilityRouter);
  }
  createToolExecutor(context, modules);
  mount(11, 14);

  createNotebook(context, modules);
  mount(15);

  const interfaceDir = isDev ? null : findInterfaceDir(applicationDir);
  if (!isDev) serveInterface(app, interfaceDir, join(applicationDir, 'desktop', 'gw-lib'));
  registerWindowEndpoints(app, context);
  mount(16, 21);

  createImageReader(context, modules);
  mount(22, 25);

  createPhoneSync(context, modules, { createSyncRoutes: factories.get(26), memoryPipeline });
  mount(26);
  if (host.settings.getSettings().mobileSyncEnabled) void context.lanController?.start();

  const [jobRoutes] = mount(27);
  context.jobHelpers = jobRoutes?.jobHelpers;
  // And every later one, so that a new row of the table needs no change here.
  mount(28, Number.POSITIVE_INFINITY);

  if (interfaceDir) serveInterfaceFallback(app, interfaceDir);
  installErrorStages(app, log.debugLog);

  startListening({
    app,
    port,
    host,
    originAttempt,
    onListening: () => startBackgroundWork(context, modules),
  });
  await modules.mcpServers?.startMcpServer(host);
}
