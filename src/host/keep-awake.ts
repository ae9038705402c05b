import { spawn } from 'node:child_process';

/**
 * Each helper keeps the system awake until its input closes, which happens when this process ends, even by a
 * crash.
 */
const helpers: Partial<Record<NodeJS.Platform, [program: string, ...options: string[]]>> = {
  linux: ['systemd-inhibit', '--what=idle:sleep', '--who=KorvelTalvane', '--why=Measuring', 'cat'],
  darwin: ['caffeinate', '-i', 'cat'],
  win32: [
    'powershell',
    '-NoProfile',
    '-Command',
    `$kernel = Add-Type -PassThru -Name Kernel -MemberDefinition '[DllImport("kernel32.dll")] public static extern uint SetThreadExecutionState(uint flags);';` +
      '[void]$kernel::SetThreadExecutionState(2147483649); [void][Console]::In.Read()',
  ],
};

/** Prevents the computer from going to sleep during a measurement. */
export function keepSystemAwake(): void {
  const helper = helpers[process.platform];
  if (!helper) return;
  const [program, ...options] = helper;
  const child = spawn(program, options, { stdio: ['pipe', 'ignore', 'ignore'] });
  child.on('error', () => {}); // a computer without this program doesn't go to sleep by itself
  child.unref();
}
