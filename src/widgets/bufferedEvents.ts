/** Page events that come in bursts, such as "scroll": their listeners run once in a while instead of at every event. */

interface Buffer {
  elId: string;
  eventName: string;
  /** The pending run. */
  timer?: number;
  /** Milliseconds from the first event of a burst to the run, null for the usual ones; 0 or none runs at every event. */
  bufferSize?: number | null;
  listeners: (() => void)[];
  /** The one listener that the page knows. */
  callback: () => void;
}

const DEFAULT_DELAY = 200;
/** Element id + "-" + event name → buffer. */
const buffers = new Map<string, Buffer>();
let nextId = 0;

const keyOf = (node: Element, eventName: string) => `${node.id}-${eventName}`;

export const bufferedEvents = {
  _bufferConnects: buffers,
  _bufferSize: DEFAULT_DELAY,

  /** The first listener of an element's event sets the delay for those after it. */
  attachBufferedEvent(node: Element, eventName: string, listener: () => void, delay?: number | null): void {
    // Buffers are told apart by id: without one, a second element would never be listened to.
    if (!node.id) node.id = `zorvBuffered${nextId++}`;
    const key = keyOf(node, eventName);
    let buffer = buffers.get(key);
    if (!buffer) {
      const callback = () => onEvent(key);
      buffer = { elId: node.id, eventName, bufferSize: delay, listeners: [], callback };
      buffers.set(key, buffer);
      node.addEventListener(eventName, callback);
    }
    buffer.listeners.push(listener);
  },

  /** The last removal also stops a pending run. */
  detachBufferedEvent(node: Element | null | undefined, eventName: string, listener: () => void): void {
    const key = node ? keyOf(node, eventName) : "";
    const buffer = buffers.get(key);
    if (!node || !buffer) return;
    buffer.listeners = buffer.listeners.filter((one) => one !== listener);
    if (buffer.listeners.length) return;
    node.removeEventListener(eventName, buffer.callback);
    clearTimeout(buffer.timer);
    buffers.delete(key);
  },

  /** Runs the listeners of one buffer now. */
  updateBuffers(key: string): void {
    const buffer = buffers.get(key);
    if (!buffer) return;
    try {
      for (const listener of [...buffer.listeners]) if (buffer.listeners.includes(listener)) listener();
    } finally {
      // Also after a listener that failed: while the mark stands, every further event is dropped.
      clearTimeout(buffer.timer);
      buffer.timer = undefined;
    }
  },
};

function onEvent(key: string): void {
  const buffer = buffers.get(key);
  if (!buffer || buffer.timer !== undefined) return;
  const delay = buffer.bufferSize === null ? DEFAULT_DELAY : (buffer.bufferSize ?? 0);
  if (delay > 0) buffer.timer = window.setTimeout(bufferedEvents.updateBuffers, delay, key);
  else bufferedEvents.updateBuffers(key);
}
