/*
 * Builds the frozen object by which the page's scripts reach the main process, from descriptions
 * of its members. A member becomes a function that sends a request, subscribes to channels or
 * drops listeners, or else stays a plain value. Members that need a window are left out elsewhere.
 */
import { call } from './connection.js';

/** Puts the object on the global scope through which the page reaches the main process. */
export function installBridge({ name, members }, subscriptions, isApplicationWindow) {
  const bridge = Object.fromEntries(
    Object.entries(members)
      .filter(([, { needsWindow }]) => isApplicationWindow || !needsWindow)
      .map(([member, description]) => [member, createMember(description, subscriptions)]),
  );
  Object.defineProperty(window, name, { value: Object.freeze(bridge), enumerable: true });
}

function createMember({ request, events, removeListeners, value }, { subscribe, removeAll }) {
  if (request) return (...args) => call(request, args);
  if (typeof events === 'string') return (callback) => subscribe(events, callback);
  if (events) {
    return (callback) => {
      // One callback serves several channels, so it gets the channel's name first.
      const ends = events.map((channel) => subscribe(channel, (...payload) => callback(channel, ...payload)));
      return () => {
        for (const end of ends) end();
      };
    };
  }
  if (removeListeners) {
    return (channel) => {
      if (channel === removeListeners) removeAll(channel);
    };
  }
  return value;
}
