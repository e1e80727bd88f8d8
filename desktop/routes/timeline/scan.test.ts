/*
 * Runs scans against a fake provider and checks which memories are sent, which findings become
 * proposals and what a failed or cancelled scan leaves behind. Replies are queued before a scan
 * starts and used up in order, one for each request. The numbers in the tests rest on batches of
 * 30 memories. The last test needs no scan and writes the proposals file itself.
 */
import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { lastPrompt, provider, startTimeline } from './test-timeline-server.js';

const MOVE = 'Yesterday we packed the last boxes and moved into the little house in Cork.';
/**
 * The rationale quotes `MOVE` with other capitals, curly quotes and an ellipsis, and must still be
 * traced to the memory. The date is the day before the note was written, as its 'Yesterday' says.
 */
const FOUND = {
  content: 'Moved to Cork',
  eventDate: '2024-05-05',
  eventPrecision: 'day',
  eventConfidence: 0.9,
  rationale: '“yesterday we packed the last boxes and moved…”',
};
/**
 * Puts the list into a code fence, as models often do. Replies given with `provider.hold` further
 * down are bare JSON, so both forms have to be understood.
 */
const reply = (...events: object[]) => provider.reply(`\`\`\`json\n${JSON.stringify(events)}\n\`\`\``);

test('a scan proposes events, and the user decides', async () => {
  const { api, memory, scan, addEvent, changeLog, ...timeline } = await startTimeline({
    timelineScanMinConfidence: 0.6,
  });
  expect((await api.get('/timeline/scan/status')).body).toMatchObject({
    running: false,
    jobId: null,
    mode: null,
  });
  await addEvent('Bought a boat', '2020');
  const timestamp = '2024-05-06T12:00:00';
  const note = await memory.addMemory({ type: 'note', content: MOVE, timestamp });
  // Neither this note nor the edge between memories below is worth reading, so the scan counts a
  // total of 1.
  await memory.addMemory({ type: 'note', content: 'Too short' });
  await memory.addMemory({
    type: 'related_edge',
    content: JSON.stringify({ fromId: note.id, toId: note.id }),
  });

  // Two of these six findings remain. The second repeats the first but for capitals and a space,
  // the third is an event already, the fourth lies below 0.6, and the fifth gives a month with the
  // precision 'year'. The sixth passes with exactly 0.6, and its numeric year becomes a text.
  reply(
    FOUND,
    { ...FOUND, content: 'moved to cork ' },
    { ...FOUND, content: 'Bought a boat', eventDate: '2020' },
    { ...FOUND, content: 'Cleaned the attic', eventConfidence: 0.59 },
    { ...FOUND, content: 'Painted the fence', eventDate: '1999-07', eventPrecision: 'year' },
    {
      ...FOUND,
      content: 'Planted an oak',
      eventDate: 1999,
      eventPrecision: 'year',
      eventConfidence: 0.6,
      rationale: 'my reason',
    },
  );
  expect(await scan('full')).toMatchObject({ processed: 1, total: 1, proposalCount: 2, error: null });
  expect(lastPrompt()).toContain(`--- memory 0 (id=${note.id}) ---\n${MOVE}\n(written down on 2024-05-06)`);
  const [move, oak, ...others] = await timeline.listProposals();
  expect(others).toEqual([]);
  expect(move).toEqual({
    id: expect.any(String),
    ...FOUND,
    sourceMemoryId: note.id,
    sourceMemoryContent: MOVE,
    status: 'pending',
    createdAt: expect.any(String),
  });
  // Its rationale 'my reason' is found in no memory, so the proposal stands without a source.
  expect(oak).toMatchObject({ content: 'Planted an oak', eventDate: '1999', sourceMemoryId: null });

  const path = `/timeline/proposals/${move.id}`;
  // The stored precision 'day' does not fit the new date. The refusal must leave the proposal
  // pending, as the next request accepts it.
  expect(await api.post(`${path}/accept`, { eventDate: '2024' })).toEqual({
    status: 400,
    body: { error: 'day precision requires YYYY-MM-DD' },
  });
  const accepted = await api.post(`${path}/accept`, { content: 'Moved to Cork with Ben ' });
  expect(await timeline.listEvents('?from=2024')).toMatchObject([
    {
      id: accepted.body.eventId,
      content: 'Moved to Cork with Ben',
      sources: [{ kind: 'memory', id: note.id }],
    },
  ]);
  expect(await api.post(`/timeline/proposals/${oak.id}/reject`)).toMatchObject({ body: { ok: true } });
  // A proposal can be decided once; after that it is no longer found.
  expect(await api.post(`${path}/reject`)).toEqual({ status: 404, body: { error: 'proposal not found' } });
  expect(await timeline.listProposals()).toEqual([]);
  // Decided proposals leave the list but stay in the file, with the time of the decision.
  expect(await timeline.readProposalsFile()).toMatchObject([
    { content: 'Moved to Cork', status: 'accepted', acceptedAt: expect.any(String) },
    { status: 'rejected', rejectedAt: expect.any(String) },
  ]);
  expect(changeLog).toEqual([
    'timeline: Added event: Bought a boat',
    'timeline: Scan complete: 2 new proposals',
    'timeline: Accepted proposal: Moved to Cork with Ben',
  ]);

  // Each memory is read once.
  expect(await scan('quick')).toMatchObject({ total: 0, error: null });
  // Still the one request of the full scan: a quick scan does not read again what a full one has
  // read.
  expect(provider.requests).toHaveLength(1);

  // The file quotes what each one was made from.
  await memory.forgetEntries([note.id]);
  // The accepted proposal goes with its note, while the oak, which has no source, stays.
  expect(await timeline.readProposalsFile()).toMatchObject([{ content: 'Planted an oak' }]);
});

test('what a model has told in a chat does not pass for the life of the user', async () => {
  const { memory, scan, listProposals } = await startTimeline();
  const tags = ['speaker:assistant', 'source:chatgpt', 'conversation:c1'];
  const { id } = await memory.addMemory({ type: 'imported_chatgpt_memory', content: MOVE, tags });
  // The rationale quotes the line as the prompt shows it, with a speaker in front that the stored
  // memory lacks. It must be traced to the memory all the same.
  reply({ ...FOUND, rationale: `Assistant: ${MOVE}` });
  await scan('full');
  expect(lastPrompt()).toContain(`(id=${id}) ---\nAssistant: ${MOVE}`);
  expect(await listProposals()).toMatchObject([{ sourceMemoryId: id }]);
});

test('what a model could not read is offered again', async () => {
  const { memory, scan, getSettings, listProposals, changeLog } = await startTimeline();
  // Forty memories make two requests, one with 30 and one with 10.
  for (let day = 10; day < 50; day++) {
    await memory.addMemory({ type: 'note', content: `${day} ${MOVE}`, timestamp: '2024-05-06T12:00:00' });
  }
  // One request fails and the other brings no list, so nothing was read at all and the scan
  // reports an error.
  provider.fail(529);
  provider.reply('I would rather not.');
  expect(await scan('full')).toMatchObject({
    processed: 40,
    error: expect.stringContaining('no usable answer'),
  });
  // This time the 30 fail and the 10 are read. A partial success is no error, but `unreadCount`
  // tells what is left.
  provider.fail(529);
  reply(FOUND);
  expect(await scan('full')).toMatchObject({
    processed: 40,
    unreadCount: 30,
    proposalCount: 1,
    error: null,
  });
  // The scan that read nothing has left no entry, and the partial one is recorded as ended early.
  expect(changeLog).toEqual(['timeline: Scan ended early: 1 new proposals']);
  // The time of the last run stays empty as long as memories were left unread.
  expect(getSettings().timelineScanLastRunAt).toBeNull();

  reply(FOUND);
  // Only the 30 unread memories are sent again. The finding is the same as before and adds no
  // second proposal.
  expect(await scan('full')).toMatchObject({ processed: 30, total: 30, proposalCount: 0 });
  expect(await listProposals()).toHaveLength(1);
  expect(getSettings().timelineScanLastRunAt).toEqual(expect.any(String));

  // An import brings old memories, too.
  await memory.addMemory({ type: 'note', content: `Old: ${MOVE}`, timestamp: '2001-05-06T12:00:00' });
  reply();
  // The date of this memory lies long before the last run, so what to read can't be chosen by
  // date; it has to be known which memories were read.
  expect(await scan('full')).toMatchObject({ total: 1 });
  expect(lastPrompt()).toContain('Old: ');
});

test('a refused key ends a scan at once, which tells what was read until then', async () => {
  const { memory, scan, listProposals } = await startTimeline();
  // From 10 to 98 there are 89 memories, which would take three requests. The second is refused,
  // so 60 count as processed, 30 of them unread, and the third is never sent.
  for (let day = 10; day < 99; day++) await memory.addMemory({ type: 'note', content: `${day} ${MOVE}` });
  reply(FOUND);
  provider.fail(401);
  expect(await scan('full')).toMatchObject({
    processed: 60,
    unreadCount: 30,
    total: 89,
    error: expect.any(String),
  });
  expect(provider.requests).toHaveLength(2);
  expect(await listProposals()).toHaveLength(1);
});

test('a scan ends after the memories that are read just now, and its findings stay', async () => {
  const { api, memory, getSettings, listProposals } = await startTimeline();
  expect((await api.post('/timeline/scan/cancel')).body).toEqual({ ok: true, wasRunning: false });
  for (let day = 10; day < 50; day++) await memory.addMemory({ type: 'note', content: `${day} ${MOVE}` });
  // The reply is held back until `answer()` is called, which keeps the scan in the middle of its
  // first request.
  const answer = provider.hold(JSON.stringify([FOUND]));
  const { body } = await api.post('/timeline/scan');
  // The refusal names the running job, so the caller can follow that one instead.
  expect(await api.post('/timeline/scan', { mode: 'quick' })).toEqual({
    status: 409,
    body: { error: 'scan already running', jobId: body.jobId },
  });
  // The request has to be on its way before the scan is cancelled, or there would be no batch to
  // finish.
  await vi.waitFor(() => expect(provider.requests).toHaveLength(1));
  expect((await api.post('/timeline/scan/cancel')).body).toEqual({ ok: true, wasRunning: true });
  answer();
  const status = await vi.waitFor(async () => {
    const answer = await api.get('/timeline/scan/status');
    expect(answer.body.running).toBe(false);
    return answer.body;
  });
  // The 30 memories already sent are finished and their finding is kept, while the other 10 are
  // not read. A cancelled scan reports no error, but does not count as the last run either.
  expect(status).toMatchObject({ mode: 'full', processed: 30, total: 40, error: null });
  expect(await listProposals()).toHaveLength(1);
  expect(getSettings().timelineScanLastRunAt).toBeNull();
});

test('what is deleted while a scan runs is read no more, and proposed by no model that has read it', async () => {
  const { api, memory, listProposals } = await startTimeline();
  // One more than fits into a request, so a single memory is still waiting when all of them are
  // deleted.
  const notes = Array.from({ length: 31 }, (_, number) => ({ type: 'note', content: `${number} ${MOVE}` }));
  const stored = [];
  for (const note of notes) stored.push(await memory.addMemory(note));
  const answer = provider.hold(JSON.stringify([FOUND]));
  await api.post('/timeline/scan');
  await vi.waitFor(() => expect(provider.requests).toHaveLength(1));
  await memory.forgetEntries(stored.map(({ id }) => id));
  answer();
  // All 31 count as processed although only one request was made: the waiting memory is passed
  // over, not sent.
  await vi.waitFor(async () =>
    expect((await api.get('/timeline/scan/status')).body).toMatchObject({ running: false, processed: 31 }),
  );
  expect(provider.requests).toHaveLength(1);
  // The model did reply with a finding, but the memories it had read are gone by then.
  expect(await listProposals()).toEqual([]);
});

test('a quick scan reads what sounds like a milestone first', async () => {
  const { memory, scan } = await startTimeline();
  // A hundred plain notes and the one about moving exceed the 80 that a quick scan reads, so it
  // has to choose.
  for (let day = 100; day < 200; day++) {
    await memory.addMemory({
      type: 'note',
      content: `On day ${day} I answered letters and watered the plants.`,
    });
  }
  await memory.addMemory({
    type: 'note',
    content: 'In autumn we moved to another city, far from our old home.',
  });
  // Eighty memories take three requests, of 30, 30 and 20, and each needs a reply, here an empty
  // list.
  for (let call = 0; call < 3; call++) reply();
  expect(await scan('quick')).toMatchObject({ processed: 80, total: 80 });
  // Looks into the first request only, since being read at some point would not show that it came
  // first.
  expect(JSON.stringify(provider.requests[0]!.body)).toContain('moved to another city');
});

test('what is meant for a model on this machine never goes to a provider', async () => {
  const { memory, scan } = await startTimeline({ useLocalProcessing: true });
  await memory.addMemory({ type: 'note', content: MOVE });
  // The scan has to end with the error of the local model and not turn to the provider instead.
  expect((await scan('full')).error).toContain('The local model wrote nothing');
  expect(provider.requests).toEqual([]);
});

test('all proposals of a kind are accepted at once, and a failure in between doubles nothing', async () => {
  const { api, memory, basePath, listEvents, readProposalsFile } = await startTimeline();
  const path = join(dirname(basePath), 'timeline-proposals.json');
  // Of these confidences 0.7 and 0.8 reach the default threshold of 0.7, and 0.69 just misses it.
  const proposals = [0.7, 0.69, 0.8].map((eventConfidence, index) => ({
    ...FOUND,
    id: `p${index}`,
    content: `Event ${index}`,
    eventConfidence,
    status: 'pending',
  }));
  await writeFile(path, JSON.stringify({ proposals }));
  // Taken before the spy is set, so that the first call really stores its event. The second call
  // then fails, and later ones reach the real method again.
  const add = memory.addMemory.bind(memory);
  const addMemory = vi.spyOn(memory, 'addMemory').mockImplementationOnce(add);
  addMemory.mockRejectedValueOnce(new Error('disk full'));
  expect(await api.post('/timeline/proposals/batch-accept')).toEqual({
    status: 500,
    body: { error: 'disk full' },
  });
  // Only 'p2' is left to accept. The acceptance of 'p0' was saved before the failure, otherwise
  // its event would now be added twice.
  expect((await api.post('/timeline/proposals/batch-accept')).body).toEqual({
    acceptedCount: 1,
    accepted: [{ proposalId: 'p2', eventId: expect.any(String) }],
  });
  expect(await listEvents()).toMatchObject([{ content: 'Event 0', sources: [] }, { content: 'Event 2' }]);
  // The middle proposal stays pending, as it was below the threshold. The empty object matches any
  // third entry, so just its presence is checked.
  expect(await readProposalsFile()).toMatchObject([{ status: 'accepted' }, { status: 'pending' }, {}]);
});
