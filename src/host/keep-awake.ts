import { spawn } from 'node:child_process';

/** Each helper holds the system awake until its input ends, and that is when this process does, however it ends. */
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

/** A measurement must not end because the machine falls asleep. */
export function keepSystemAwake(): void {
  const helper = helpers[process.platform];
  if (!helper) return;
  const [program, ...options] = helper;
  const child = spawn(program, options, { stdio: ['pipe', 'ignore', 'ignore'] });
  child.on('error', () => {}); // a machine without this service doesn't suspend by itself
  child.unref();
}
