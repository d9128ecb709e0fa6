import { WebSocket } from '#web-socket';

/** Bytes, as for an answer by HTTP: anybody can name a node. */
const maxPayload = 10_485_760;
/** Milliseconds for which a node can hold up the end of its connection. */
const closeTimeout = 1000;

/** Asks the node at a "ws://…" address. Each question has a connection of its own, so the first message answers it. */
export const fetchBySocket: typeof fetch = async (url, { body, signal } = {}) => {
  signal?.throwIfAborted();
  const socket = new WebSocket(String(url), { maxPayload, closeTimeout });
  try {
    return await new Promise((resolve, reject) => {
      const fail = () => reject(new Error('The node gave no answer'));
      socket.onopen = () => socket.send(String(body));
      socket.onmessage = ({ data }) => resolve(new Response(data as string));
      socket.onerror = fail;
      socket.onclose = fail;
      signal?.addEventListener('abort', fail);
    });
  } finally {
    socket.close();
  }
};
