import { bit, bits } from '../../layout';
import { firstWakeUpStates } from '../../wake-up';

/** The first bits of the status word in both versions of the bottom track. */
export const trackStatus = {
  wakeUpState: bits(28, 4, {
    texts: firstWakeUpStates,
    description: ['Wakeup state', '0: Bad power', '1: Power applied', '2: Break', '3: RTC alarm'],
  }),
  orientation: bits(25, 3, {
    texts: { 0: 'XUP', 1: 'XDOWN', 2: 'YUP', 3: 'YDOWN', 4: 'ZUP', 5: 'ZDOWN', 7: 'AHRS' },
    description: ['Orientation', '0: XUP', '1: XDOWN', '2: YUP', '3: YDOWN', '4: ZUP', '5: ZDOWN', '7: AHRS'],
  }),
  autoOrientation: bits(22, 3, {
    texts: { 0: 'Fixed', 1: 'Auto', 3: 'AHRS3D' },
    description: ['Automatic orientation', '0: Fixed', '1: Auto', '3: AHRS3D'],
  }),
  activeConfigurationIsBt1: bit(21, ['Active configuration', '0: BT Settings', '1: BT1 Settings']),
};
