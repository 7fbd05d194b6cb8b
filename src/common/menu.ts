import type { Component } from 'vue'
import type { Route } from '@/app/pages'
import type { Query } from '@/app/stack'
import { hasRoute } from './session'

/** A feature of the app that some users were granted. */
export interface Entry {
  title: string
  icon: Component
  /** Its place in the user's menu, from the module down. */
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

export const granted = (entries: Entry[]) => entries.filter(({ place }) => hasRoute(...place.split('/')))
