/*
 * Drives the real interface in a browser against a test server, to see how nodes that users have
 * made are drawn, report, fail and run their tools. The set-up runs once, as the module loads: it
 * writes the kinds into the server's profile, saves one graph that uses them, and opens the page
 * on it. The tests share that server, page and graph, so their order matters: the last one has to
 * clear a route that the one before it leaves in place.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const TEMPLATE = join(import.meta.dirname, '../../../../../../docs/custom-node-reference-template.tsx');

const server = await startTestServer();
const { id: projectId } = (await server.post('/projects/create', { projectName: 'Trip' })).body;

/**
 * Writes a kind as the two files of its folder. The folder's name is the id that the type
 * `customNode-<id>` refers to. Without a component the source is empty, which is enough for kinds
 * of which only the form is tested.
 */
async function addKind(id: string, manifest: object, component = ''): Promise<void> {
  const folder = join(server.profileDir, 'custom-nodes', id);
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'node.json'), JSON.stringify(manifest));
  await writeFile(join(folder, 'NodeComponent.tsx'), component);
}

// The component is the reference template itself, so the first test also fails when the template
// no longer works in the sandbox.
await addKind('weather', { name: 'Weather' }, await readFile(TEMPLATE, 'utf8'));
await addKind(
  'dice',
  { name: 'Dice' },
  // Reports whenever it is shown, and speaks of what could end the script that it stands in.
  `const React = require('react');
  export function Dice({ data }) {
    React.useEffect(() => { kestrelbay.emit('result', { rolled: 6 }); }, []);
    return <b>{'</script><!-- <script>'} {String(data.toolResult?.rolled)}</b>;
  }`,
);
// The compiler lets the second declaration pass. It is the browser that refuses the script, before
// a line of it runs, so only the separate error script can still show the reason.
await addKind('twice', { name: 'Twice' }, 'const a = 1; const a = 2; export default () => a;');
await addKind('greedy', { name: 'Greedy' }, "import fs from 'node:fs'; export default () => <i>{fs}</i>;");
await addKind('typo', { name: 'Typo' }, 'export default () => <b>;');
// The mapping that is switched off stands first, so the test also shows that it is passed over in
// favour of `fs-list`.
await addKind('files', {
  name: 'Files',
  type: 'input',
  toolMapping: { other: false, 'fs-list': true },
  inputConfig: {
    fields: [
      { name: 'path', label: 'Folder', required: true },
      { name: 'recursive', label: 'All of it', type: 'boolean' },
    ],
  },
});

// The condition in `until` is not met, so the polling goes on until someone stops it. The cancel
// step then makes a folder, a trace that the last test can look for.
await addKind('endless', {
  name: 'Endless',
  type: 'input',
  toolMapping: { 'fs-list': true },
  inputConfig: { fields: [] },
  execution: {
    pattern: 'poll',
    start: { tool: 'fs-list' },
    poll: { tool: 'fs-list' },
    until: { path: '$.never', equals: true },
    result: { tool: 'fs-list' },
    cancel: { tool: 'create_directory', args: { path: 'cancelled' } },
  },
});

const forecast = { place: 'Hull', days: [{ day: 'Monday', celsius: 12, sky: 'rain' }] };
/**
 * There is one node for each name. `gone` was not added above, so its node refers to a kind that
 * the server does not have.
 */
const kinds = ['weather', 'dice', 'twice', 'greedy', 'typo', 'files', 'gone', 'endless'];
/**
 * The kinds stand in rows of four: `files`, at index 5, gets x = 1 * 420 and y = 1 * 620.
 */
const nodes = [
  ...kinds.map((kind, index) => ({
    id: kind,
    type: `customNode-${kind}`,
    position: { x: (index % 4) * 420, y: Math.floor(index / 4) * 620 },
    data: {
      label: kind,
      projectId,
      // As the tool of an MCP server answers.
      ...(kind === 'weather' && {
        ...{ status: 'success', toolName: 'get-weather', toolResult: { result: JSON.stringify(forecast) } },
      }),
    },
  })),
  { id: 'display', type: 'textOutput', position: { x: 1260, y: 620 }, data: { label: 'Display' } },
];
const edges = ['dice', 'files'].map((source) => ({ id: source, source, target: 'display' }));
const viewport = { x: 20, y: 60, zoom: 0.6 };
// Saved before the page opens, so that the canvas finds the graph when it loads.
await server.post('/persist-graph', { graphId: 'trip', graph: { nodes, edges, viewport } });

const page = await openInterface({ shell: server.host.shell, url: server.url });
/**
 * Counts the requests for frame documents. The listener is attached before the flow is opened, so
 * the first loads count too.
 */
let frames = 0;
page.on('request', (request) => {
  if (request.url().includes('/preview/')) frames += 1;
});
await page.getByRole('button', { name: 'Workspace', exact: true }).click();
await page.getByRole('menuitem', { name: 'Flows' }).click();

/**
 * Locators are looked up anew at each use, so these stay valid when the canvas is left and drawn
 * again.
 */
const node = (id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);
const visual = (id: string) => node(id).frameLocator('iframe');

/**
 * Reads what the server has saved, not what the page holds. Saving lags behind the page, so
 * callers repeat this until the expected data is there.
 */
async function readData(id: string) {
  const { body } = await server.get('/graph/trip');
  return body.graph.nodes.find((each: { id: string }) => each.id === id).data;
}

test('a node shows its result with the component that a model wrote for it', async () => {
  await visual('weather').getByText('Hull').waitFor();
  await visual('weather').getByText('12°').waitFor();
  await node('weather').getByText('Sandboxed visual').waitFor();
});

test('what a component reports goes on to the next node, and does not start it anew', async () => {
  // The signs that could end a script arrive as plain text. The `undefined` is right as well: the
  // component's own report is not handed back to its frame.
  await visual('dice').getByText('</script><!-- <script> undefined').waitFor();
  await vi.waitFor(async () => expect((await readData('dice')).toolResult).toEqual({ rolled: 6 }));
  await node('display').getByText('"rolled": 6').waitFor();
  // Taken after the report has reached the server and the next node. If reports restarted the
  // frame, the count would go on rising from here.
  const before = frames;
  // Selects the node, of which the component is told.
  await node('dice').getByText('Dice', { exact: true }).click();
  // Long enough for several more rounds, if there were any.
  await page.waitForTimeout(1000);
  expect(frames).toBe(before);
});

// Each kind fails at another stage: `twice` when the browser reads the script, `greedy` when its
// import is called, `typo` in the compiler, and `gone` when the kind is looked up. The first two
// have a frame to tell it in, the others tell it in the node.
test('a component that cannot work says why, in its own place', async () => {
  await visual('twice').getByText('has already been declared').waitFor();
  await visual('greedy').getByText('"node:fs" is not available inside the node sandbox.').waitFor();
  await node('typo').getByText("Could not compile this node's component:").waitFor();
  await node('gone').getByText('Custom node not found').waitFor();
});

test('a tool runs by hand once the user has seen which one it is', async () => {
  const run = node('files').getByRole('button', { name: 'Execute mapped tool' });
  // The required field is still empty. The arguments are checked before the user is asked, so this
  // click gives an error and no dialog.
  await run.click();
  await node('files').getByText('Folder is required.').waitFor();
  await node('files').getByLabel('Folder *').fill('.');
  await run.click();
  const question = page.getByRole('dialog');
  await question.getByText('• fs-list').waitFor();
  await question.getByRole('button', { name: 'Run' }).click();
  await vi.waitFor(async () =>
    expect(await readData('files')).toMatchObject({
      status: 'success',
      toolName: 'fs-list',
      toolArgs: { path: '.', recursive: false },
      toolResult: { path: '.' },
    }),
  );
  await node('display').getByText('"path": "."').waitFor();

  // Only the argument changes, not the tools that the node plans to run, so the permission given
  // above still holds and no dialog has to be answered.
  await node('files').getByLabel('Folder *').fill('no-such-folder');
  await run.click();
  await node('files').getByText('ENOENT').waitFor();
  await vi.waitFor(async () => expect(await readData('files')).toMatchObject({ status: 'error' }));

  let finish = () => {};
  // The executor of a promise runs at once, so `finish` is the real resolver before the route
  // below can be used.
  const isDone = new Promise<void>((resolve) => {
    finish = resolve;
  });
  // Holds the answer back until the canvas has been left, which makes the result late on purpose.
  await page.route('**/api/tools/execute', async (route) => {
    await isDone;
    await route.fulfill({ json: { success: true, result: { late: true } } });
  });
  await run.click();
  await page.getByRole('button', { name: 'Workspace', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Projects' }).click();
  // The form must be gone before the answer comes, or the test would not show that a run outlives
  // it.
  await run.waitFor({ state: 'detached' });
  finish();
  // The canvas is not on show now, so the saved graph is where to see that the result still
  // reached the next node.
  await vi.waitFor(async () =>
    expect(await readData('display')).toMatchObject({ runnerOutput: expect.stringContaining('late') }),
  );
  await page.unrouteAll();
  await page.getByRole('button', { name: 'Workspace', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
  await node('files').getByLabel('Folder *').fill('.');

  // An answer without a message of its own, so the error falls back to the general text with the
  // status filled in.
  await page.route('**/api/tools/execute', (route) => route.fulfill({ status: 502 }));
  await run.click();
  await node('files').getByText('Tool execution failed (502)').waitFor();
  await expect.poll(() => question.count()).toBe(0);
});

test('a tool that takes long can be stopped, and is told so', async () => {
  // Removes the 502 answer of the test before, which would otherwise also meet the listing of
  // tools run from the page.
  await page.unrouteAll();
  await node('endless').getByRole('button', { name: 'Execute mapped tool' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Run' }).click();
  await node('endless').getByRole('button', { name: 'Stop' }).click();
  // While the tool runs the button bears another label, so finding this one again means that the
  // run has ended.
  await node('endless').getByRole('button', { name: 'Execute mapped tool' }).waitFor();
  const listFiles = { toolName: 'fs-list', toolArgs: { path: '.' }, projectId };
  // The cancel step may finish after the page has already let go, so the folder is listed until it
  // turns up.
  await vi.waitFor(async () =>
    expect(JSON.stringify((await server.post('/tools/execute', listFiles)).body)).toContain('cancelled'),
  );
});
