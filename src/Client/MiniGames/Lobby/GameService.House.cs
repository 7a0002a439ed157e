using DefProto;

namespace GameServer;

/// <summary>The lobby's house: seats, the game that is played there, and its mode.</summary>
public sealed partial class GameService
{
    public void OnCSHouseGameJoin(int slotId, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameJoin>("house.game.join", new CSHouseGameJoin { SlotId = slotId }, _ => succ?.Invoke(), err);

    public void OnCSHouseGameReady(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady(), _ => succ?.Invoke(), err);

    public void OnCSHouseGameChange(long gameId) => Ask<SCHouseGameChange>("house.game.change", new CSHouseGameChange { NewGameId = gameId }, null);

    public void CSHouseGameChangeModel(int mode, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameChangeModel>("house.game.changeModel", new DefProto.CSHouseGameChangeModel { ModeType = (HouseGame.Types.ModeType)mode }, _ => succ?.Invoke(), err);

    public void ChangeMatchMode(int mode) =>
        Ask<SCHouseChangeMatchMode>("house.game.changeMatchMode", new CSHouseChangeMatchMode { Mode = (CSHouseChangeMatchMode.Types.Mode)mode }, null);

    public void OnCSHouseExit(bool force) => Ask<SCHouseExit>("house.house.exit", new CSHouseExit { Force = force }, null);
}
