// Changing the data package and the carrier of a device's eSIM.
import type { ChangeDeviceNetwork, GetEsimPackages } from '../../src/api/platform'
import { answer } from '../answer'
import { integer, matching, oneOf } from '../fields'
import { refuse } from '../protocol'
import { hasEsim } from './devices'

/**
 * The ids in this list are also the only values that `changeDeviceNetwork` accepts as `pricingId`,
 * because its field check is built from it.
 */
const packages = [
  { pricingName: '30M/月（12个月）', pricingId: '1001' },
  { pricingName: '100M/月（12个月）', pricingId: '1002' },
  { pricingName: '校园专用共享流量池 1G/月（36个月，含短信唤醒）', pricingId: '1003' },
]

answer<typeof GetEsimPackages>()('getEsimPackage', {}, () => packages)

answer<typeof ChangeDeviceNetwork>()(
  'changeDeviceNetwork',
  {
    id: matching(/^\d+$/),
    device_id: integer,
    pricingId: oneOf(...packages.map(({ pricingId }) => pricingId)),
    isp: oneOf('CMCC', 'CUCC', 'CTCC'),
  },
  ({ fields: { id, device_id } }) => {
    // Both numbers must name the same device. They are compared as numbers, so leading zeros in
    // `id` don't matter.
    if (Number(id) !== device_id) refuse('error_args', 'the address names another device')
    // `hasEsim` itself refuses a number without 8 or 9 digits.
    if (!hasEsim(device_id)) refuse('设备不支持eSIM')
  },
)
