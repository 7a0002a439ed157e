/*
 * Stores the newest state of each basketball machine and turns the differences from the previous
 * one into events. SetBasketballMachineStates compares old and new, then reports a changed record,
 * a changed player and a throw, in that order. BasketballMachine listens to these events and
 * updates what the park shows.
 */
using DefProto;

namespace Client;

/// <summary>Keeps track of who is playing at the park's basketball machines, and of their scores and records.</summary>
public sealed partial class ParkDataManager
{
    /// <summary>
    /// The keys are local ids, not the server ids that arrive in updates.
    /// </summary>
    public Dictionary<int, BasketballMachineState> BasketballMachineStates { get; } = [];

    /// <summary>
    /// Returns 0 both when nobody plays and when no state has arrived yet.
    /// </summary>
    public long GetBasketballMachineUid(int facilityId) => GetBasketballMachineState(facilityId)?.CurPlayerUid ?? 0;

    public BasketballMachineState? GetBasketballMachineState(int facilityId) => BasketballMachineStates.GetValueOrDefault(facilityId);

    private void SetBasketballMachineStates(IDictionary<int, BasketballMachineState> changedStates)
    {
        foreach (var (serverId, state) in changedStates)
        {
            var id = BasketballMachine.ServerIdToLocalId(serverId);
            var old = BasketballMachineStates.GetValueOrDefault(id);
            // Store the state before dispatching, so that listeners who look it up get the new
            // one.
            BasketballMachineStates[id] = state;
            // A first state counts as a new record only if it contains one. Later, a change of
            // score or owner is enough.
            if (old is null ? state is { BestScore: not 0, BestScoreOwnerName.Length: > 0 }
                : old.BestScore != state.BestScore || old.BestScoreOwnerName != state.BestScoreOwnerName)
                EventDispatcher.Instance.DispatchEvent(EventType.BasketballMachineBestChange, old, state);
            // A missing old state counts as having no player, so a first state with a player
            // starts a game. Throws are reported after this, when the machine already knows its
            // player.
            if (state.CurPlayerUid != (old?.CurPlayerUid ?? 0)) OnBasketballPlayerChanged(id, old, state);
            if (state.Shot is not null) EventDispatcher.Instance.DispatchEvent(EventType.BasketballMachineShot, old, state);
        }
    }

    private void OnBasketballPlayerChanged(int machineId, BasketballMachineState? previousState, BasketballMachineState state)
    {
        var uid = DataManager.Instance.uid;
        if (state.CurPlayerUid == uid)
        {
            UpdateFacilityState(FacilityType.TbasketballMachine, machineId);
            AddGuideStamp(FacilityType.TbasketballMachine);
        }
        else if (previousState?.CurPlayerUid == uid)
        {
            UpdateFacilityState(FacilityType.Tidle, 0);
        }
        // Runs for other people's games too, after the local player's own facility state is up to
        // date.
        EventDispatcher.Instance.DispatchEvent(EventType.BasketballMachinePlayed, previousState, state);
    }
}
