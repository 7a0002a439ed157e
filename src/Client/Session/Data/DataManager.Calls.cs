using DefProto;

namespace Client;

/// <summary>
/// Friends' invitations to join them in another scene. The player is asked about one after the other, starting with the oldest.
/// </summary>
public sealed partial class DataManager
{
    private readonly List<SCUserSceneInvite> calls = [];
    private SCUserSceneInvite? lastCall;

    /// <summary>The oldest invitation that the player hasn't been asked about yet, or null.</summary>
    public SCUserSceneInvite? SceneInvitee => calls.FirstOrDefault();

    /// <summary>The oldest invitation to a mini-game's lobby, or null.</summary>
    public SCUserSceneInvite? LobbyInvitee => calls.Find(call => call.Scene?.SceneType == "house");

    /// <summary>Adds, replaces or removes a friend's invitation.</summary>
    public void UpdateSceneInvitee(SCUserSceneInvite invite)
    {
        calls.RemoveAll(call => call.InviterUid == invite.InviterUid);
        if (lastCall?.InviterUid == invite.InviterUid) lastCall.IsOver = true;
        if (!invite.IsOver) calls.Add(invite);
    }

    /// <summary>Returns whether an invitation is still valid, and the player hasn't been asked about it yet.</summary>
    public bool IsWaiting(SCUserSceneInvite call) => calls.Contains(call);

    /// <summary>Removes an invitation from the list, because the player is being asked about it now.</summary>
    public void TakeCall(SCUserSceneInvite call)
    {
        calls.Remove(call);
        lastCall = call;
    }

    /// <summary>
    /// Returns an invitation to the list, because the scene changed before the player could answer. They will be asked again.
    /// </summary>
    public void PutBack(SCUserSceneInvite call)
    {
        if (!call.IsOver && !calls.Exists(other => other.InviterUid == call.InviterUid)) calls.Insert(0, call);
    }
}
