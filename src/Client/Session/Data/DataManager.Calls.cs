using DefProto;

namespace Client;

/// <summary>
/// Friends' invitations to join them in another scene. The player is asked about one after the other, starting with the oldest.
/// </summary>
public sealed partial class DataManager
{
    private readonly List<SCUserSceneInvite> calls = [];
    private SCUserSceneInvite? currentInvitation;

    /// <summary>The oldest invitation that the player hasn't been asked about yet, or null.</summary>
    public SCUserSceneInvite? SceneInvitee => calls.FirstOrDefault();

    /// <summary>The oldest invitation to a mini-game's lobby, or null.</summary>
    public SCUserSceneInvite? LobbyInvitation => calls.Find(call => call.Scene?.SceneType == "house");

    /// <summary>Adds, replaces or removes a friend's invitation.</summary>
    public void UpdateSceneInvitee(SCUserSceneInvite invite)
    {
        calls.RemoveAll(call => call.InviterUid == invite.InviterUid);
        if (currentInvitation?.InviterUid == invite.InviterUid) currentInvitation.IsOver = true;
        if (!invite.IsOver) calls.Add(invite);
    }

    /// <summary>Returns whether an invitation is still valid, and the player hasn't been asked about it yet.</summary>
    public bool IsInvitationPending(SCUserSceneInvite invitation) => calls.Contains(invitation);

    /// <summary>Removes an invitation from the list, because the player is being asked about it now.</summary>
    public void TakeInvitation(SCUserSceneInvite invitation)
    {
        calls.Remove(invitation);
        currentInvitation = invitation;
    }

    /// <summary>
    /// Returns an invitation to the list, because the scene changed before the player could answer. They will be asked again.
    /// </summary>
    public void ReturnInvitation(SCUserSceneInvite invitation)
    {
        if (!invitation.IsOver && !calls.Exists(other => other.InviterUid == invitation.InviterUid)) calls.Insert(0, invitation);
    }
}
