using DefProto;

namespace Client;

/// <summary>Friends who call the player to where they are: each is heard, whoever called first comes first.</summary>
public sealed partial class DataManager
{
    private readonly List<SCUserSceneInvite> calls = [];
    private SCUserSceneInvite? lastCall;

    /// <summary>The first call that the player has not been asked about yet.</summary>
    public SCUserSceneInvite? SceneInvitee => calls.FirstOrDefault();

    /// <summary>The first one into a lobby.</summary>
    public SCUserSceneInvite? LobbyInvitee => calls.Find(call => call.Scene?.SceneType == "house");

    /// <summary>A friend calls, calls anew, or calls no longer.</summary>
    public void UpdateSceneInvitee(SCUserSceneInvite invite)
    {
        calls.RemoveAll(call => call.InviterUid == invite.InviterUid);
        if (lastCall?.InviterUid == invite.InviterUid) lastCall.IsOver = true;
        if (!invite.IsOver) calls.Add(invite);
    }

    /// <summary>The friend still calls, and the player has not been asked yet.</summary>
    public bool IsWaiting(SCUserSceneInvite call) => calls.Contains(call);

    /// <summary>The player is asked about a call now. It says itself when it is over.</summary>
    public void TakeCall(SCUserSceneInvite call)
    {
        calls.Remove(call);
        lastCall = call;
    }

    /// <summary>The player was asked, and then led elsewhere before they could answer: they are asked again there.</summary>
    public void PutBack(SCUserSceneInvite call)
    {
        if (!call.IsOver && !calls.Exists(other => other.InviterUid == call.InviterUid)) calls.Insert(0, call);
    }
}
