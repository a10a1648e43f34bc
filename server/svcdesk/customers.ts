import { collection } from '@server/core/database'
import { demoVin } from '@server/trucks/trucks'

/** A truck owner in the service centre's register. */
export interface Owner {
  name: string
  phone: string
  /** 0 ordinary, 1 high-quality, 2 seed customer. */
  customerType: number
  vins: string[]
  /** The area in which the trucks work, and the place of their last report in GCJ-02. */
  area: string
  spot: { position: string; longitude: number; latitude: number }
}

const examples: [name: string, area: string, road: string, longitude: number, latitude: number][] = [
  ['恒达物流 张师傅', '浙江省杭州市', '西湖区西园路', 120.08, 30.32],
  ['顺通运输 刘经理', '浙江省宁波市', '北仑区港城大道', 121.84, 29.9],
  ['北岭车队 马队长', '浙江省嘉兴市', '南湖区广益路', 120.8, 30.74],
  ['泰田物流 周师傅', '浙江省金华市', '婺城区宾虹西路', 119.6, 29.08],
  ['远航冷链 孙经理', '浙江省温州市', '瓯海区瓯海大道', 120.62, 27.97],
  ['临港集运 何师傅', '江苏省苏州市', '虎丘区长江路', 120.55, 31.32],
]

export const owners = collection<Owner>('truckOwners', () =>
  examples.map(([name, area, road, longitude, latitude], index) => ({
    name,
    phone: String(13_857_100_000 + index * 1111),
    customerType: (index + 1) % 3,
    vins: (index % 3 ? [7100] : [7100, 7106]).map(first => demoVin(first + index)),
    area,
    spot: { position: area + road, longitude, latitude },
  })),
)

/** The demo owners in turn, for seeds. */
export const demoOwner = (index: number) => owners.all()[index % examples.length]

export const ownerWithPhone = (phone: string) => owners.find(one => one.phone === phone)
