import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { WindowTopics } from '../../utils/system/window-topics/window-topics.js';
import type { ManagedWindow } from '../window/shell-window.js';
import { createPageConnection } from './page-connection.js';
import type { WindowAccess } from './window-access.js';

const PATH = '/shell/events';
/** Pages only name what they want to follow. */
const MAX_MESSAGE_BYTES = 4096;

/**
 * Where the pages of windows connect to hear what happens. Browsers open no more than six connections to a server for all
 * windows together, but of this kind as many as there are windows: so each page has one, and everything comes through it.
 */
export function createConnectionDoor({
  access,
  windowTopics,
}: {
  access: WindowAccess;
  windowTopics: WindowTopics;
}) {
  const sockets = new WebSocketServer({
    noServer: true,
    clientTracking: false,
    maxPayload: MAX_MESSAGE_BYTES,
  });

  /** Opens the door in a server that has the front door, too. */
  return function connectPages(server: Server): void {
    server.on('upgrade', (request, socket, head) => {
      if (request.headers.upgrade?.toLowerCase() !== 'websocket') {
        return answerAsUsual(server, request, socket, head);
      }
      const managed = findWindow(request);
      if (managed)
        sockets.handleUpgrade(request, socket, head, (page) => {
          void managed.channel.connect(createPageConnection(page, windowTopics));
        });
      else refuse(socket);
    });
  };

  /** Any web page may try, and its browser would add the cookie. It lacks the key, and cannot hide where it comes from. */
  function findWindow(request: IncomingMessage): ManagedWindow | null {
    const managed = access.windowOf(request);
    const address = managed && access.addressOf(managed);
    const isOwnPage = address && request.headers.origin === new URL(address).origin;
    return request.url === PATH && isOwnPage && access.isFromPage(request, managed) ? managed : null;
  }
}

/** Some programs offer a newer HTTP with every request, and take the usual one as well. */
function answerAsUsual(server: Server, request: IncomingMessage, socket: Duplex, head: Buffer): void {
  const { method, url, httpVersion, rawHeaders } = request;
  const lines = [`${method} ${url} HTTP/${httpVersion}`];
  for (let index = 0; index < rawHeaders.length; index += 2) {
    const [name, value] = rawHeaders.slice(index, index + 2);
    if (!/^(upgrade|connection|http2-settings)$/i.test(name!)) lines.push(`${name}: ${value}`);
  }
  socket.unshift(Buffer.concat([Buffer.from(`${lines.join('\r\n')}\r\n\r\n`, 'latin1'), head]));
  server.emit('connection', socket);
}

function refuse(socket: Duplex): void {
  socket.on('error', () => {});
  socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n');
}
