import { once } from 'node:events';
import { connect } from 'node:net';

/** Another program that uses the instrument over its command port, and ignores the replies. */
export interface OtherClient {
  send(line: string): void;
  close(): void;
}

/** @param login "user:password"; null if the instrument requires no login */
export async function connectOtherClient(
  port: number,
  login: string | null = 'pavrum',
): Promise<OtherClient> {
  const socket = connect(port, '127.0.0.1');
  socket.on('error', () => undefined); // the instrument may close the connection first
  socket.resume();
  await once(socket, 'connect');
  const send = (line: string) => void socket.write(`${line}\r\n`);
  if (login) for (const line of [...login.split(':'), ''].slice(0, 2)) send(line);
  return { send, close: () => void socket.destroy() };
}
