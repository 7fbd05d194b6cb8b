import type { Component } from 'vue'
import { hasRoute } from '@/api/rights'
import type { Route } from '@/navigation/pages'
import type { Query } from '@/navigation/stack'

/** A feature of the app that requires a right. */
export interface Entry {
  title: string
  icon: Component
  /** The path of the entry in the user's menu, from the module down. */
  place: string
  route: Route
  query?: Query
}

export const entry = (title: string, icon: Component, place: string, route: Route, query?: Query): Entry => ({
  title,
  icon,
  place,
  route,
  query,
})

export const filterGranted = (entries: Entry[]) => entries.filter(({ place }) => hasRoute(...place.split('/')))
