/*
 * Supplies random steps through the energy calculation and the rules that its stored data has to
 * keep. The steps choose records straight from the collections but change them through the API, as
 * the record's owner or as one of two salespeople. The rules read the collections alone, so they
 * hold whatever order the steps came in.
 */
import { omit } from 'es-toolkit'
import { expect } from 'vitest'
import * as api from '@/api/marketing/energyCalculation'
import { cast } from '@server/core/cast'
import { expectEqual, type Dice, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { conditions, results, usages } from './records'

const people = [cast.salesperson, cast.provinceManager].map(person)
const ownerOf = ({ memberId }: { memberId: number }) => person({ memberId })
/**
 * Stays with the last six routes, so that steps often meet on the same ones.
 */
const someCondition = ({ oneOf }: Dice) => oneOf(conditions.all().slice(-6))
const { done } = api.taskResults

export const randomWork: RandomWork = {
  steps: {
    'enter a route, or correct it'(dice) {
      // The id is taken out here, so that a route saved as new carries none. The outward track
      // comes from a second random route, so an update can change the mileage under existing
      // results.
      const { id, ...condition } = someCondition(dice)
      const route = {
        ...omit(condition, ['memberId', 'orgId', 'createTime']),
        outTotalWeight: 10 * dice.upTo(4),
        outGpx: someCondition(dice).outGpx,
      }
      return dice.isLucky(0.6)
        ? ownerOf(condition)(api.updateCondition, { ...route, id })
        : dice.oneOf(people)(api.saveCondition, { ...route, name: `恒远物流-澄湾港-${dice.upTo(1000)}号仓` })
    },
    'reckon what a truck needs on a route'(dice) {
      const { id: conditionId, ...condition } = someCondition(dice)
      const pair = { conditionId, vehicleModel: dice.oneOf(['E350', 'E440', 'E600']) }
      if (dice.isLucky()) return dice.oneOf(people)(api.predictionForecast, pair)
      // Both cost calculations need a full set of inputs. A result that has both lends them, and
      // the fields after each spread replace its pair, mileage and consumption.
      const known = dice.oneOf(results.all(one => Boolean(one.tco && one.payback)))
      const who = ownerOf(condition)
      const perKm = dice.upTo(20) / 10
      // The choices are functions, so that only the one drawn sends its request.
      return dice.oneOf([
        () =>
          who(api.replenishmentForecast, { ...pair, regionalExtremeTemperature: -5, refuelPointList: [] }),
        () =>
          who(api.tcoForecast, {
            ...known.tco!,
            ...pair,
            electricOutMileage: 30,
            electricBackMileage: 30,
            electricOutEnergyConsumption: perKm,
            electricBackEnergyConsumption: perKm,
          }),
        () =>
          who(api.investmentPaybackForecast, {
            ...known.payback!,
            ...pair,
            lineTotalMileage: 60,
            energyConsumption: perKm,
          }),
      ])()
    },
    'drop a route, or a truck on it'(dice) {
      // The first usage, at the start the one from the demo data, is never drawn itself.
      const { conditionId, vehicleModel, memberId } = dice.oneOf(usages.all().slice(1))
      return dice.isLucky()
        ? ownerOf({ memberId })(api.deleteHistoryCondtion, { conditionId })
        : ownerOf({ memberId })(api.deleteHistoryCondtionTruck, { conditionId, vehicleModel })
    },
  },

  rules: {
    'what was reckoned is about a route that stands, as it is now': () => () => {
      // Comparing with an empty list makes a failure show the records left without a route.
      expect([...results.all(), ...usages.all()].filter(one => !conditions.get(one.conditionId))).toEqual([])
      for (const { conditionId, vehicleModel, prediction } of results.all()) {
        const { name, outMileage, backMileage } = conditions.get(conditionId)!
        // Only a finished prediction has a mileage to compare. Once a track is replaced, an old
        // total would break this rule.
        if (prediction?.result === done)
          expectEqual(prediction.totalMileage, outMileage + backMileage, `${name} ${vehicleModel}`)
      }
      // A second record of the same pair would stay hidden, since `resultsOf` returns the first
      // match.
      const pairs = results.all().map(one => `${one.conditionId} ${one.vehicleModel}`)
      expect(new Set(pairs).size).toBe(pairs.length)
    },
    'nobody has two routes of one name': () => () => {
      // The member is part of the key: two members may each have a route of the same name.
      const names = conditions.all().map(one => `${one.memberId} ${one.name}`)
      expect(new Set(names).size).toBe(names.length)
    },
  },
}
