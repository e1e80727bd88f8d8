// Example: a daily update for a display on the fridge. Change it as you like.
//
// What a task can use:
//   kestrelbay.llm(prompt, { provider })         text from a cloud model: your processing model, or one of
//                                                'anthropic', 'openai', 'google', 'xai', 'local'.
//                                                Usage is logged.
//   kestrelbay.localLLM(prompt, { maxTokens })   text from a model on this computer, loaded when it is needed
//   kestrelbay.write(filename, content)          saves a file in the task's output folder
//   fetch(url)                                   asks a web address. Your own things need no key:
//                                                `http://127.0.0.1:${process.env.PORT}/api/todos?status=done`,
//                                                and so on with /api/ideas and /api/projects/list
//   require('node:fs')                           gives full access to files and paths

const now = new Date();
const date = now.toLocaleDateString('en-US', { weekday: 'long', month: 'long', day: 'numeric' });

// Put in a weather service and a key of your own:
// const weather = await (await fetch('https://weather.example/today?key=YOUR_KEY')).json();
const tempF = 62;

// kestrelbay.localLLM does the same without an API key.
const summary = await kestrelbay.llm(
  `Write one cheerful sentence for a fridge display. Today is ${date}, and it is ${tempF} °F outside.`,
);

const payload = { date, tempF, summary, generatedAt: now.toISOString() };
const file = await kestrelbay.write('today.json', JSON.stringify(payload, null, 2));
kestrelbay.log(`Wrote ${file.bytes} bytes to ${file.url || file.path}`);
