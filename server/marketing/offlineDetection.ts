/*
 * Serves a searchable, paged list of detected trucks to signed-in users, from a collection seeded
 * with one truck for each place.
 */
import { signedIn } from '@/api/audience'
import { getOfflineDetection, type DetectedTruck } from '@/api/marketing/offlineDetection'
import { timeAgo } from '@server/core/clock'
import { collection } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { demoVin } from '@server/trucks/trucks'

const places = ['澄湾市临港区港城大道88号', '岚川市东城区和平街16号', '', '北岭县工业路12号']

/**
 * The index keeps the trucks apart and ages them by 7 hours each, so the second was detected 7
 * hours ago. Without an address there is no detection time either.
 */
const trucks = collection<DetectedTruck & { serialNumber: string }>('detectedTrucks', () =>
  places.map((address, index) => ({
    vin: demoVin(100 + index),
    serialNumber: `SX26${1000 + index}`,
    deviceCode: `TB8690${31100 + index}`,
    simCode: `89860426${10002000 + index}`,
    code: `KT6-${2600 + index}`,
    address,
    detectionTime: address && timeAgo(index * 7, 'hour'),
  })),
)

// One search text is tried on both the VIN and the serial number.
serve(getOfflineDetection, signedIn, ({ vinNumber, ...page }) =>
  pageOf(
    trucks.all(one => finds(vinNumber, one.vin, one.serialNumber)),
    page,
  ),
)
