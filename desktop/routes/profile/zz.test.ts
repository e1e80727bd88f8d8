import { expect, test } from 'vitest';
import { listRecentConversations } from '../../utils/context-profile/recent-conversations.js';
import { gatherExtraContextSources } from '../../utils/context-profile/extra-context.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { startTestServer } from '../../server/test-server.js';
const entries = Array.from({ length: 100_000 }, (_, i) => ({ id: `${i}`, type: i % 50 ? 'conversation' : 'timeline_event', content: `Turn ${i} of things`, timestamp: new Date(1.7e12 + i * 1000).toISOString(),
  tags: [`conversation:graph-${i % 3000}`, `title:My Trip ${i % 3000}`, 'source:chat', 'speaker:user', `x:${i}`] }));
const summaries = Object.fromEntries(Array.from({ length: 100 }, (_, i) => [`my trip ${i}`, 'x']));
test('speed', async () => {
  let worst = 0; let last = performance.now();
  const timer = setInterval(() => { const now = performance.now(); worst = Math.max(worst, now - last); last = now; }, 1);
  const measure = async (name: string, work: () => Promise<unknown>) => { await new Promise(r=>setTimeout(r,5)); worst = 0; last = performance.now(); const t = performance.now(); await work(); await new Promise(r=>setTimeout(r,5)); console.log(name, Math.round(performance.now() - t), 'worst', Math.round(worst)); };
  const memoryManager = { getConversationSummaries: async () => summaries, getMemories: async () => entries } as never;
  for (let i = 0; i < 3; i++) await measure('recent', () => listRecentConversations(memoryManager));
  for (let i = 0; i < 3; i++) await measure('timeline', () => gatherExtraContextSources({ memoryManager, debugLog() {} } as never, { includeTimeline: true }));
  clearInterval(timer);
});
test('whole server', async () => {
  const provider = await startFakeProvider();
  Object.assign(process.env, provider.env);
  const api = await startTestServer({ settings: { anthropicApiKey: 'a' } });
  const show = async (name: string, p: Promise<any>) => { const r = await p; console.log(name, r.status, JSON.stringify(r.body).slice(0, 300)); };
  await show('user', api.post('/user-profile', { name: 'Ada' }));
  provider.reply('{"primary_focus":"boats"}'); provider.reply("I'm Ada.");
  await show('save', api.post('/identity-summary', { summary: 'Ada builds boats by the sea and thinks in small steps.' }));
  await show('ctx', api.get('/context-profile'));
  provider.reply('# Portrait of Ada who builds boats and thinks in steps'); provider.reply('{"primary_focus":"boats"}'); provider.reply("I'm Ada.");
  await show('gen', api.post('/generate-summary', { provider: 'anthropic', includeKeystones: true }));
  await show('export', api.get('/export-profile?format=markdown'));
  await api.post('/zz'); await show('local', api.post('/generate-summary', { provider: 'local' }));
  await show('hist', api.get('/profile/history'));
  await show('sync', api.post('/identity-summary/sync'));
  await provider.stop();
  expect(1).toBe(1);
}, 60000);
