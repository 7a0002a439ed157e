using DefProto;

namespace Client;

/// <summary>Stores friends' invitations to other scenes until the player is asked about them.</summary>
public sealed partial class DataManager
{
    private readonly List<SCUserSceneInvite> calls = [];
    private SCUserSceneInvite? currentInvitation;

    /// <summary>The oldest invitation that the player hasn't been asked about yet, or null. Those from friends come first.</summary>
    public SCUserSceneInvite? SceneInvitee =>
        calls.Find(call => SocialSessionDataManager.Instance.IsFriend(call.InviterUid)) ?? calls.FirstOrDefault();

    /// <summary>The oldest invitation to a mini-game's lobby, or null.</summary>
    public SCUserSceneInvite? LobbyInvitation => calls.Find(call => call.Scene?.SceneType == "house");

    /// <summary>Stores a friend's new invitation, or removes one that has ended.</summary>
    public void UpdateSceneInvitee(SCUserSceneInvite invite)
    {
        calls.RemoveAll(call => call.InviterUid == invite.InviterUid);
        if (currentInvitation?.InviterUid == invite.InviterUid) currentInvitation.IsOver = true;
        if (!invite.IsOver) calls.Add(invite);
    }

    /// <summary>Returns whether an invitation is still valid, and the player hasn't been asked about it yet.</summary>
    public bool IsInvitationPending(SCUserSceneInvite invitation) => calls.Contains(invitation);

    /// <summary>Removes an invitation from the list, because the player is being asked about it now.</summary>
    public void RemovePendingInvitation(SCUserSceneInvite invitation)
    {
        calls.Remove(invitation);
        currentInvitation = invitation;
    }

    /// <summary>
    /// Returns an invitation to the list, because the scene changed before the player could answer. They will be asked again.
    /// </summary>
    public void RestorePendingInvitation(SCUserSceneInvite invitation)
    {
        if (!invitation.IsOver && !calls.Exists(other => other.InviterUid == invitation.InviterUid)) calls.Insert(0, invitation);
    }
}
