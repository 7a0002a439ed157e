/*
 * Works out one BoxStateEnum value and switches the window's objects to match. UpdateWindowState
 * is the entry point, called on opening and after changes to bags, players, voice channel or
 * couple. It uses the couple data and, if the partner is in the scene, the bag state; otherwise it
 * first asks the server whether the partner is online. ShowWindowState then reads only the stored
 * state, so the state must be set before it runs.
 */
using DefProto;
using Color = Engine.Color;

namespace Client;

/// <summary>Decides what the lucky bag window shows, such as the couple's points or the gifts to choose from.</summary>
public sealed partial class UIParkourSendBox
{
    /// <summary>
    /// Tint of the progress bar while the partners aren't filling the bag together.
    /// </summary>
    private static readonly Color Apart = new(0.5f, 0.5f, 0.5f);

    public SceneObject m_ProgressObj;
    public SceneObject m_CPNotInParkObj;
    public SceneObject m_ProgressNotEnoughObj;
    public SceneObject m_SendGiftObj;
    public SceneObject m_CPNotSendObj;
    public SceneObject m_NoCpBObj;
    public SceneObject m_NoCpCObj;
    public SceneObject m_ClientBGiftInfoOBj;
    public SceneObject part;

    public enum BoxStateEnum
    {
        /// <summary>
        /// The value before the first decision. It remains if there is no bag state yet, and then
        /// ShowWindowState hides all the objects that belong to a state.
        /// </summary>
        None = 0,
        CPNotInPark = 1,
        ProgressNotEnough = 2,
        CanSendLuckyBox = 3,
        CPNotSend = 4,
        NoCPB = 5,
        NoCPC = 6,
    }

    [NotASetting]
    public BoxStateEnum m_BoxStateEnum { get; private set; }

    private void UpdateWindowState()
    {
        var data = DataManager.Instance;
        if (data.CPId == 0)
        {
            // A partner can be known through HasCP while CPId is still 0. Such a player sees the
            // absent partner view, not the advice for singles.
            m_BoxStateEnum = data.HasCP ? BoxStateEnum.CPNotInPark : m_IsClientB ? BoxStateEnum.NoCPB : BoxStateEnum.NoCPC;
        }
        else if (BlindBoxDataManager.IsCpInScene())
        {
            UpdateWindowStateFromBags();
        }
        else
        {
            // Keep the current view until the server answers. Otherwise, the gifts would disappear for a moment.
            if (m_BoxStateEnum == BoxStateEnum.None) m_BoxStateEnum = BoxStateEnum.CPNotInPark;
            // The reply comes through a callback, so the call at the end of this method shows the
            // provisional state first.
            GameService.Instance.OnCSCheckOnlineReq(data.CPId, reply =>
            {
                // While the request was under way, the window may have closed or the couple may
                // have parted. In both cases the answer no longer matters.
                if (!IsAlive || data.CPId == 0) return;
                if (reply.IsOnline) UpdateWindowStateFromBags();
                else m_BoxStateEnum = BoxStateEnum.CPNotInPark;
                // Shows the state again, because the answer may have changed it since the
                // provisional view.
                ShowWindowState();
            });
        }
        ShowWindowState();
    }

    /// <summary>Updates the state from the couple's points and bags. The partner must be online.</summary>
    private void UpdateWindowStateFromBags()
    {
        // Without bag state the previous window state is kept.
        if (Bags.SCBlindboxState is not { } state) return;
        // Points come before bags: with 42 of 100 points the progress is shown whatever the bag
        // counts are.
        if (state.CurPoint < state.MaxPoint)
        {
            m_BoxStateEnum = BoxStateEnum.ProgressNotEnough;
            return;
        }
        var data = DataManager.Instance;
        // If the player's own count is missing, nothing can be decided and the state stays as it
        // is.
        if (!state.BoxAmount.TryGetValue(data.uid, out var own)) return;
        if (own >= 1)
        {
            m_BoxStateEnum = BoxStateEnum.CanSendLuckyBox;
            return;
        }
        // If no count is stored under CPId, the count of another uid in the map stands for the
        // partner's.
        if (state.BoxAmount.TryGetValue(data.CPId, out var partner)) SetWaitingState(partner);
        else
            foreach (var (uid, amount) in state.BoxAmount)
                if (uid != data.uid) SetWaitingState(amount);

        // Reached only with full points and no bag of the player's own. A partner with 1 bag gives
        // CPNotSend, a partner with 0 gives ProgressNotEnough.
        void SetWaitingState(int amount) => m_BoxStateEnum = amount < 1 ? BoxStateEnum.ProgressNotEnough : BoxStateEnum.CPNotSend;
    }

    private void ShowWindowState()
    {
        var state = m_BoxStateEnum;
        m_ProgressObj.IsActive = state is BoxStateEnum.CPNotInPark or BoxStateEnum.ProgressNotEnough;
        m_CPNotInParkObj.IsActive = state == BoxStateEnum.CPNotInPark;
        m_ProgressNotEnoughObj.IsActive = state == BoxStateEnum.ProgressNotEnough;
        m_SendGiftObj.IsActive = state == BoxStateEnum.CanSendLuckyBox;
        m_CPNotSendObj.IsActive = state == BoxStateEnum.CPNotSend;
        m_NoCpBObj.IsActive = state == BoxStateEnum.NoCPB;
        m_NoCpCObj.IsActive = state == BoxStateEnum.NoCPC;
        // Depends on HasCP and not on the state, so a player can part from a partner who is
        // absent.
        part.IsActive = DataManager.Instance.HasCP;
        // The bar is white only while points are still missing and both partners share a voice
        // channel.
        if (m_ProgressObj.IsActive)
            m_ProgressBarImg.Color = state == BoxStateEnum.ProgressNotEnough && Bags.IsInSameVoiceRoom ? Color.White : Apart;
        if (state == BoxStateEnum.CanSendLuckyBox) ShowGifts();
    }
}
