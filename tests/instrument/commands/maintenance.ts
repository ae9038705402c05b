/*
 * Simulates uploading, dumping and installing firmware, updating the DVL, and restarting. UPLOAD
 * stores its data in `firmware.uploaded`, which RAMDUMP sends back. Work that belongs after the
 * reply, such as a restart, is handed over in the answer's `then`, and the `faults` object decides
 * which steps fail.
 */
import { joinBytes, textBytes, wrapped } from '../bytes';
import type { Talvane } from '../talvane';
import { OK, type Answer } from './answer';
import type { CommandHandler, CommandTable } from './handler';
import { UploadReceiver } from './upload';

const END = textBytes('OK\r\n');

/** Commands for the upload buffer, the firmware and restarts. The workshop's commands only reply OK. */
export const MAINTENANCE: CommandTable = {
  UPLOAD: ({ clock, firmware, faults }) => ({
    raw: textBytes('ACK\r\n'),
    receiver: (write) =>
      new UploadReceiver(clock, write, (data) => (firmware.uploaded = data), faults.uploadAnswer ?? 'OK'),
  }),
  RAMDUMP: ({ firmware, faults }) => ({
    raw: joinBytes([wrapped(firmware.uploaded, faults.takeWrongTransferChecksum()), END]),
  }),
  // The update is applied while the answer is built, and only the restart waits in `then`.
  FWUPDATE: (talvane) => {
    talvane.firmware.update(talvane.faults.newFirmwareFails);
    return { raw: textBytes('ACK\r\nOK\r\n'), then: () => talvane.restart() };
  },
  FWCONFIRM: ({ firmware }) => {
    firmware.confirm();
    return OK;
  },
  DVLUPDATE: (talvane) => ({ raw: textBytes('ACK\r\n'), then: (write) => updateDvl(talvane, write) }),
  REBOOT: restarting,
  RESET: restarting,
  FWPEND: () => OK,
  CTRL: () => OK,
  TEST: () => OK,
  TRANSP_MODE_DISABLE: switchingTransparentMode(false),
  TRANSP_MODE_EN: switchingTransparentMode(true),
  DVL_BOOT_MODE_ENABLE: () => OK,
  DVL_BOOT_MODE_DISABLE: () => OK,
  WRITECAL: () => OK,
  CLEARIMPRINTS: () => OK,
  WRITEIMPRINTS: () => OK,
  VERIFYIMPRINTS: () => OK,
};

/**
 * This must stay a function declaration, because the table above calls it while the module loads,
 * before a `const` down here would have a value.
 */
function switchingTransparentMode(isTransparent: boolean): CommandHandler {
  return (talvane) => {
    talvane.isTransparent = isTransparent;
    return OK;
  };
}

function restarting(talvane: Talvane): Answer {
  return {
    then: () => {
      talvane.firmware.fallBack();
      talvane.restart();
    },
  };
}

/**
 * Reports 0, 5, 10 and so on up to 100 percent, one step per `dvlUpdateStepMs`. With
 * `dvlUpdateFailsAt` at 52, the last progress is 50 and the next report is FAIL, after which no
 * further step is scheduled.
 */
function updateDvl({ clock, firmware, faults }: Talvane, write: (bytes: Uint8Array) => void): void {
  const isWriting = firmware.beginDvlUpdate();
  const report = (percent: number) => {
    // Checked again at every step, since the state can change while the clock runs. The sequence
    // then stops without a word.
    if (!isWriting()) return;
    if (faults.dvlUpdateFailsAt !== null && percent >= faults.dvlUpdateFailsAt) {
      write(textBytes('FAIL\r\n'));
      return;
    }
    write(textBytes(`DVLUPDATE,PROGRESS=${percent}\r\n`));
    if (percent < 100) {
      clock.after(faults.dvlUpdateStepMs, () => report(percent + 5));
      return;
    }
    firmware.updateDvl();
    write(END);
  };
  report(0);
}
