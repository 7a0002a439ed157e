namespace Client;

/// <summary>The main screen's button for the couple's lucky bag.</summary>
public sealed partial class MainUI
{
    public SceneObject? m_BindBoxObj;

    public void SetBindBoxState(bool isVisible) => m_BindBoxObj?.IsActive = isVisible;

    /// <summary>Shows stars that fly to the lucky bag.</summary>
    /// <param name="callback">Runs when the stars have reached the bag.</param>
    public void PlayFlayEffectToCpBlindBox(Action? callback)
    {
        if (m_BindBoxObj?.Get<UIBindBox>()?.m_BoxImage.Get<UIRect>() is { } bag)
            PlayFlyEffect(UIRoot.Instance.m_Effect!.Get<UIRect>()!.FromSurface(bag.ToSurface(bag.Corner + bag.Actual / 2)), callback);
        else callback?.Invoke();
    }
}
