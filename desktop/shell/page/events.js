import { PAGE_KEY, pageKey } from './page-key.js';

const FIRST_PAUSE_MS = 3000;
const LONGEST_PAUSE_MS = 30_000;
/** The server is heard every 15 seconds, whatever happens. After a sleep of the computer it may be gone, too. */
const LONGEST_SILENCE_MS = 40_000;
const WATCH_MS = 5000;

/** Followers by topic. */
const followed = new Map();
let connection = null;
let markListening;
/** Settled once the page hears the main process, or cannot. */
export const listening = new Promise((resolve) => {
  markListening = resolve;
});

/**
 * Hears what the main process sends to this page, and the topics that it follows. The connection opens again whenever it
 * is lost, and the topics then begin anew.
 */
export function listen(onShellMessage) {
  let pauseMs = FIRST_PAUSE_MS;
  let heardAt;

  function open() {
    // Among the protocols, which have to be words, the key is in no address, and so in no log.
    const protocols = [PAGE_KEY, pageKey || 'none'];
    const opened = new WebSocket(`ws://${window.location.host}/shell/events`, protocols);
    connection = opened;
    heardAt = Date.now();
    opened.onopen = () => {
      pauseMs = FIRST_PAUSE_MS;
      for (const topic of followed.keys()) tellServer({ follow: topic });
      markListening();
    };
    opened.onmessage = ({ data }) => {
      heardAt = Date.now();
      const { channel, payload, topic, isStart, event } = JSON.parse(data);
      if (channel) onShellMessage(channel, payload);
      else if (isStart) tellFollowers(topic, 'onStart');
      else if (topic) tellFollowers(topic, 'onEvent', event);
    };
    opened.onclose = () => lose(opened);
  }

  function lose(lost) {
    // A silent one is given up before the browser knows that it is closed.
    if (connection !== lost) return;
    connection = null;
    lost.onmessage = null;
    lost.close();
    markListening();
    for (const topic of followed.keys()) tellFollowers(topic, 'onBreak');
    setTimeout(open, pauseMs);
    pauseMs = Math.min(pauseMs * 1.5, LONGEST_PAUSE_MS);
  }

  open();
  setInterval(() => {
    if (connection && Date.now() - heardAt > LONGEST_SILENCE_MS) lose(connection);
  }, WATCH_MS);
}

/** What this gives ends the following. */
export function followTopic(topic, follower) {
  const followers = followed.get(topic) ?? new Set();
  followed.set(topic, followers.add(follower));
  // For one more follower, too: it has to hear how things stand.
  tellServer({ follow: topic });
  return () => {
    if (!followers.delete(follower) || followers.size > 0) return;
    followed.delete(topic);
    tellServer({ leave: topic });
  };
}

/** While there is no connection nothing has to be told: the next one begins with all that is followed. */
function tellServer(wish) {
  if (connection?.readyState === WebSocket.OPEN) connection.send(JSON.stringify(wish));
}

function tellFollowers(topic, name, event) {
  for (const follower of [...(followed.get(topic) ?? [])]) {
    try {
      follower[name]?.(event);
    } catch (error) {
      console.error(error);
    }
  }
}
