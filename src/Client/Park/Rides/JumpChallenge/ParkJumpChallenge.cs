using DefProto;

namespace Client;

/// <summary>The park's jumping course. Players who reach the end win a goblet, which reappears a few seconds later.</summary>
public sealed class ParkJumpChallenge : Component
{
    public int machineID = 5001;

    private SceneObject? GobletGo;

    public int MachineID => machineID;

    public void SetGobletState(bool isThere) => GobletGo?.IsActive = isThere;

    protected override void OnStart() => GobletGo = World.Find("world/env/RomanticPark/Facilities/Reward");

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<IDictionary<int, MazeState>>(
        EventType.ParkMazeStateUpdate, OnServicePush);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    private void OnServicePush(IDictionary<int, MazeState> states)
    {
        if (states.TryGetValue(machineID, out var state)) SetGobletState(state.State == MazeState.Types.ChestState.Normal);
    }
}
