// Nothing but a place for the precompiled engine/engine.h to belong to.
