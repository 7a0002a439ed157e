/*
 * Sends the local player's steps to the server instead of changing state at once, which is why the
 * trigger overrides don't call the base. The messages come back through a list shared by the
 * pieces; OnMachineSync takes out those that match this ExId, and NetPlayerEnter turns them into
 * the base class's add and remove steps. Linked pieces therefore react when the message is
 * processed, not at the moment of contact.
 */
using DefProto;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using DataType = DefProto.MachineData.Types.Type;

namespace Client;

/// <summary>
/// A piece of a parkour course that is in the same state for all players. It reacts only to messages that the server sends to everyone.
/// </summary>
public class NetChunkObject : ChunkObject
{
    private bool initMachineSync;

    public override void PlayerTriggerEnter(Player player)
    {
        if (reportPlayerEnter) Course?.OnPlayerEnterChunk(player, this);
        // Each client reports just its own player, so a step seen on several clients is sent once.
        if (player.isSelf) ReportOwnStep(true);
    }

    public override void PlayerTriggerExit(Player player)
    {
        if (reportPlayerEnter) Course?.OnPlayerLeaveChunk(player, this);
        if (player.isSelf) ReportOwnStep(false);
    }

    protected static void SendToAllPlayers(DataType type, IMessage data) =>
        GameService.Instance.ParkourMachineSync((int)type, Any.Pack(data));

    /// <summary>
    /// Returning true marks the message as handled and removes it from the shared list, so
    /// overrides must return false for other pieces' messages.
    /// </summary>
    protected virtual bool NetPropAnimSync(PropAnim propAnim) => false;

    protected virtual bool NetForcSync(MachineData innerMessage)
    {
        if (innerMessage.Type != (int)DataType.EplayerEnter || !TryRead<MachinePlayerEnter>(innerMessage, out var step)
            || step.MachineId != ExId)
            return false;
        NetPlayerEnter(step.Uid, step.IsEntered, innerMessage);
        return true;
    }

    protected virtual void NetPlayerEnter(long playerUid, bool isEntered, MachineData machineData)
    {
        // A step by a player who can't be found has no effect, but the callers still count its
        // message as handled.
        if (GameManager.Instance.GetPlayer(playerUid) is not { } player) return;
        if (isEntered) NetPlayerTriggerEnter(player, machineData);
        else NetPlayerTriggerExit(player, machineData);
    }

    /// <summary>Processes the waiting messages that are meant for this piece.</summary>
    protected virtual void OnMachineSync()
    {
        var news = ParkourDataManager.Instance.MachineSyncInfos;
        if (news.Count == 0) return;
        // The copy keeps the loop valid if a handler changes the list, and ToHashSet runs all
        // handlers before anything is removed. Unhandled messages stay for other pieces.
        var taken = news.ToArray().Where(TryProcessMessage).ToHashSet();
        news.RemoveAll(taken.Contains);
    }

    /// <summary>Tells new players that this piece is on, if the local player turned it on.</summary>
    protected override void OnPlayerJoinScene(List<Player> joined)
    {
        // The stored step message is sent again inside an EforceSync message, which receivers
        // unwrap and replay through NetForcSync.
        if (SwitchedOn && switchOnInfo is { machineData: { } record } info && info.uid == DataManager.Instance.uid)
            SendToAllPlayers(DataType.EforceSync, record);
    }

    protected override void OnPlayerExitScene(List<Player> leavingPlayers)
    {
        // This calls the network exit directly, because PlayerTriggerExit would only send a
        // report, and only for the local player.
        foreach (var player in leavingPlayers)
            if (EnterPlayers.Contains(player)) NetPlayerTriggerExit(player, null);
    }

    protected override void OnFrame()
    {
        if (initMachineSync) return;
        initMachineSync = true;
        // Messages may already be waiting, so they are processed once here; the listener added
        // next only covers later arrivals.
        OnMachineSync();
        EventDispatcher.Instance.AddListener(EventType.ParkourMachineSync, OnMachineSync);
    }

    protected static bool TryRead<T>(MachineData data, out T message) where T : class, IMessage<T>, new()
    {
        message = new T();
        // The type is checked before unpacking. A wrong type or damaged data gives false, with a
        // non-null message that callers must not use.
        if (data.Data is not { } packed || !packed.Is(new T().Descriptor)) return false;
        try
        {
            message = packed.Unpack<T>();
            return true;
        }
        catch (InvalidProtocolBufferException)
        {
            return false;
        }
    }

    private void ReportOwnStep(bool isSteppingOn) =>
        SendToAllPlayers(
            DataType.EplayerEnter, new MachinePlayerEnter { Uid = DataManager.Instance.uid, MachineId = ExId, IsEntered = isSteppingOn });

    private bool TryProcessMessage(MachineData message)
    {
        switch ((DataType)message.Type)
        {
            case DataType.EplayerEnter when TryRead<MachinePlayerEnter>(message, out var step) && step.MachineId == ExId:
                NetPlayerEnter(step.Uid, step.IsEntered, message);
                return true;
            case DataType.EforceSync: return TryRead<MachineData>(message, out var inner) && NetForcSync(inner);
            case DataType.EpropAnimSync: return TryRead<PropAnim>(message, out var anim) && NetPropAnimSync(anim);
            default: return false;
        }
    }
}
