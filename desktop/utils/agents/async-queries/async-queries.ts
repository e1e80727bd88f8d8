import { join } from 'node:path';
import { systemClock } from '#base/clock/clock.js';
import type { AsyncQuery } from '#shared/chat/async-query.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { randomLetters } from '#shared/values/random-id.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { createOwnRecords } from '../../system/profiles/own-records.js';
import { type Asker, askModels, synthesizeAnswers } from './ask-models.js';
import { createAsyncQueryStore } from './async-query-store.js';

export type AsyncQueriesContext = Pick<
  RouteContext,
  'activeProfileId' | 'debugLog' | 'desktopApp' | 'KESTRELBAY_ROOT' | 'notificationStore' | 'clock'
>;

const MAX_NOTICE_LENGTH = 50;

/** Answers questions of outside agents in the background, and tells the user when one is done. */
export function createAsyncQueries(context: AsyncQueriesContext) {
  const { activeProfileId, debugLog, desktopApp, notificationStore, clock = systemClock } = context;
  const folder = join(desktopApp.userDataDir, 'async_queries');
  const { isOwn } = createOwnRecords(context);
  const store = createAsyncQueryStore({ folder, isOwn, clock, debugLog });

  /** Comes back at once; the answers are found in the stored question later. */
  async function post(
    question: Pick<AsyncQuery, 'message' | 'targetModels' | 'synthesize'>,
    asker: Asker,
  ): Promise<string> {
    const query: AsyncQuery = {
      queryId: `aq_${clock.now().toString(36)}_${randomLetters(4)}`,
      profileId: activeProfileId,
      ...question,
      status: 'queued',
      createdAt: new Date(clock.now()).toISOString(),
      results: null,
      synthesis: null,
      completedAt: null,
    };
    await store.add(query);
    query.status = 'running';
    await store.save(query);
    void run(query, asker);
    return query.queryId;
  }

  async function run(query: AsyncQuery, asker: Asker): Promise<void> {
    try {
      const results = await askModels(query, asker);
      // Nobody waits any more for what would cost another call.
      if (store.isDeleted(query.queryId)) return;
      query.results = results;
      const isAnswered = results.some(({ text }) => text);
      if (query.synthesize && results.length >= 2 && isAnswered) {
        query.synthesis = await synthesizeAnswers(query.message, results, asker);
      }
      query.completedAt = new Date(clock.now()).toISOString();
      query.status = 'complete';
      if (!store.isDeleted(query.queryId)) tellUser(query.message, isAnswered);
      debugLog('[async-query] complete');
    } catch (error) {
      query.status = 'error';
      query.error = errorMessage(error);
      debugLog('[async-query] failed');
    }
    await store.save(query);
  }

  function tellUser(message: string, isAnswered: boolean): void {
    notificationStore.addNotification({
      type: 'async_query_done',
      title: isAnswered ? 'Query Complete' : 'No model has answered',
      message: shortenText(message, MAX_NOTICE_LENGTH, '...'),
      targetView: 'agentHub',
    });
  }

  return { post, find: store.find, list: store.list, remove: store.remove };
}
